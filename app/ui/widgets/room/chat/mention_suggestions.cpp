/*
 * Offers up to six people whose names contain what was typed, and marks one of them for the
 * keyboard. The field calls suggest() with the name so far, and refresh() rebuilds people_ and the
 * rows from it; it also runs when the people of the meeting change. handleKey() moves the mark,
 * chooses or refuses. people_ and the rows have the same order, so marked_ is an index into both.
 */
#include "ui/widgets/room/chat/mention_suggestions.h"

#include "core/utils/initials.h"
#include "core/utils/text.h"
#include "toolkit/widgets/list.h"

using namespace ui;

namespace app {

constexpr std::size_t kMost = 6;
constexpr int kHeight = 176;

MentionSuggestions::MentionSuggestions(const std::string& meetingId, std::function<void(const ChatPerson&)> choose)
    : all_(chatPeopleProvider(meetingId)), choose_(std::move(choose)) {
  const El area = scroll(rows_);
  auto* window = area.as<GtkScrolledWindow>();
  gtk_scrolled_window_set_propagate_natural_height(window, TRUE);
  gtk_scrolled_window_set_max_content_height(window, kHeight);
  setRoot(area.expand(true, false).css("chat-mentions").id("chat-mentions").role(ATK_ROLE_LIST).visible(false));
  watch(root(), all_, [this](const ChatPeople&) { refresh(); });
}

void MentionSuggestions::suggest(const std::optional<std::string>& name) {
  // The same name again changes nothing, so the mark stays where the arrow keys have put it.
  if (std::exchange(name_, name) == name) return;
  marked_ = 0;
  refresh();
}

void MentionSuggestions::refresh() {
  people_.clear();
  // A refusal lasts only for one mention: once no name is being typed, it is forgotten.
  if (!name_) refused_.reset();
  const std::string wanted = forSearch(name_.value_or(""));
  for (const ChatPerson& person : all_->state().all) {
    // After Escape the list stays closed just for the refused name. Refuse "an" and type "ann",
    // and it opens again; go back to "an", and it is closed.
    if (!name_ || refused_ == name_ || people_.size() == kMost) break;
    // If forSearch() leaves nothing of the name, everyone matches, and the first six are shown.
    if (forSearch(person.name).contains(wanted)) people_.push_back(person);
  }
  root().visible(isOpen());
  showItems(rows_, people_, &ChatPerson::chatId, [this](const ChatPerson& person) {
    const El face = make<UserAvatar>(UserAvatarOptions{.radius = 14, .label = initialsOf(person.name)});
    const El item = pressable(row(10, {face.align(kCenter, kCenter), text(person.name)}), person.name, "menu-item",
                              [this, person] { choose_(person); });
    // A click must not take the keyboard from the field, where the user goes on typing.
    gtk_widget_set_can_focus(item, FALSE);
    return item;
  });
  // Fewer people may be left than before: with the mark at 5 and three people, it goes to 2. With
  // none it is 0.
  mark(std::clamp(marked_, 0, std::max(0, int(people_.size()) - 1)));
}

void MentionSuggestions::mark(int index) {
  marked_ = index;
  GList* rows = gtk_container_get_children(rows_.as<GtkContainer>());
  // index counts down to 0 at the marked row, so each other row is unchecked in the same pass.
  // marked_ was stored before, as index is used up here.
  for (GList* row = rows; row; row = row->next) setChecked(GTK_WIDGET(row->data), index-- == 0);
  g_list_free(rows);
  if (!isOpen()) return;
  GtkAdjustment* position = gtk_scrolled_window_get_vadjustment(root().as<GtkScrolledWindow>());
  // Takes all rows to be equally high. With a content height of 240 and six rows, each has 40, and
  // row 4 needs 160 to 200 in view; the list scrolls no further than that takes.
  const double height = gtk_adjustment_get_upper(position) / double(people_.size());
  gtk_adjustment_clamp_page(position, marked_ * height, (marked_ + 1) * height);
}

// To be called only while isOpen(): count is a divisor here, and Enter reads people_ at marked_.
// Up and Down go round: of three rows, Down leads from 2 to 0, and Up from 0 to 2, where adding
// count keeps the number from being negative.
bool MentionSuggestions::handleKey(guint key) {
  const int count = int(people_.size());
  switch (key) {
    case GDK_KEY_Down:
      mark((marked_ + 1) % count);
      return true;
    case GDK_KEY_Up:
      mark((marked_ + count - 1) % count);
      return true;
    case GDK_KEY_Return:
    case GDK_KEY_KP_Enter:
    case GDK_KEY_Tab:
      // Passes a copy, as the callback may lead back to suggest(), which clears people_ while the
      // person is still in use.
      choose_(ChatPerson(people_[std::size_t(marked_)]));
      return true;
    case GDK_KEY_Escape:
      refused_ = name_;
      refresh();
      return true;
  }
  return false;
}

}  // namespace app
