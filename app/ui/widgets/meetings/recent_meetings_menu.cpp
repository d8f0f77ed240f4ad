/*
 * Puts a menu of matching recent meetings under a text field and hands the chosen one to a
 * callback. A click or the arrow down calls `open()`, which builds the list and its layer; from
 * then on each change of the text runs `refresh()`, which fills the rows again or closes the menu
 * when nothing fits. `list_` tells whether the menu is open, and the other methods go by it. Focus
 * and keys are watched on both the entry and the list, since the keyboard moves between the two.
 */
#include "ui/widgets/meetings/recent_meetings_menu.h"

#include <algorithm>

#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "providers/app_router.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

constexpr std::size_t kSuggestions = 6;

// A meeting fits if its id begins with the typed digits or its title contains the typed text. An
// empty field fits every meeting, so it offers the first six different ones.
std::vector<RecentMeeting> recentSuggestions(const std::vector<RecentMeeting>& recent, const std::string& typed) {
  const std::string wanted = plainDigits(trimmed(typed)), title = forSearch(trimmed(typed));
  std::vector<RecentMeeting> found;
  for (const RecentMeeting& meeting : recent) {
    const std::string& id = meeting.displayId();
    if (!id.starts_with(wanted) && forSearch(meeting.title).find(title) == std::string::npos) continue;
    // The same meeting can be stored more than once; the entry that comes first in `recent` wins.
    if (std::ranges::count(found, id, &RecentMeeting::displayId)) continue;
    found.push_back(meeting);
    if (found.size() == kSuggestions) break;
  }
  return found;
}

// Uses the field's root as its own and keeps a reference to the field, which therefore has to live
// as long as the menu is in use.
RecentMeetingsMenu::RecentMeetingsMenu(TextField& field, Choose choose) : field_(field), choose_(std::move(choose)) {
  setRoot(field.root());
  GtkWidget* entry = GTK_WIDGET(field.entry());
  // The false lets the entry handle the click as well.
  onEvent(entry, "button-release-event", [this](GdkEvent*) { return open(), false; });
  onEvent(entry, "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  on(entry, "notify::has-focus", [this] { closeUnlessUsed(); });
  field.onChange([this] { refresh(); });
}

void RecentMeetingsMenu::open() {
  if (list_ || recentSuggestions(storage_->getRecentMeetings(), field_.value()).empty()) return;
  list_ = column(0).css("menu-list");
  onEvent(list_, "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  // The rows have to be there before the layer opens, because the placing measures the menu's
  // height.
  refresh();
  auto place = [box = field_.box()](Size window, El menu) {
    const Rect field = anchorRectOf(box).value_or(Rect());
    // As wide as the field, up to 420, and as high as its rows, up to 260, beyond which they
    // scroll. A field of 500 gets a menu of 420.
    const int width = std::min(field.width, 420), height = std::min(measure(menu, width).height, 260);
    return placeAnchoredMenu(window, field, {width, height}, 4, gtk_widget_get_direction(menu) == GTK_TEXT_DIR_RTL);
  };
  auto& layers = Layers::of(root());
  close_ = layers.closeNext();
  layers.open({.content = scroll(list_).css("menu").id("recent-meetings"),
               .place = place,
               .dismiss = [this] { close(); },
               .owner = root()});
}

// Can be called at any time, also when nothing is open. The members are emptied before the layer
// is closed, so a second call from within that finds nothing left to do.
void RecentMeetingsMenu::close() {
  list_ = all_ = nullptr;
  if (const auto close = std::exchange(close_, nullptr)) close();
}

void RecentMeetingsMenu::refresh() {
  if (!list_) return;
  const auto suggestion = [this](const RecentMeeting& meeting) {
    const El lines = column(2);
    if (!trimmed(meeting.title).empty()) lines.add(text(trimmed(meeting.title)));
    lines.add(text(meeting.displayId(), "caption"));
    return pressable(lines, meeting.title + ", " + meeting.displayId(), "menu-item recent-meeting", [this, meeting] {
      const RecentMeeting chosen = meeting;  // a copy, because the rows go with the menu
      close();
      choose_(chosen);
    });
  };
  const auto found = recentSuggestions(storage_->getRecentMeetings(), field_.value());
  // Once closed this way, the menu stays closed while typing goes on, until a click or the arrow
  // down opens it again.
  if (found.empty()) return close();
  showItems(list_, found, &RecentMeeting::displayId, suggestion);
  // The entry for the whole history is added once per opening; later calls change just the
  // meetings.
  if (all_) return;
  all_ = pressable(row(12, {icon("history", 20), text(texts.recent_title)}), texts.recent_title, "menu-item", [this] {
    close();
    appRouterProvider()->push("/recent-meetings");
  });
  list_.add(all_.id("all-recent"));
}

/// The keyboard may have gone into the menu, or be on the way there.
void RecentMeetingsMenu::closeUnlessUsed() {
  // Looks at the focus after the current event, when it has arrived at its new place. In between,
  // it may be nowhere, and the menu would close under a user on the way into it.
  focusSettles_.start(0ms, [this] {
    GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(gtk_widget_get_toplevel(root())));
    const bool used = focus && list_ && (focus == GTK_WIDGET(field_.entry()) || gtk_widget_is_ancestor(focus, list_));
    if (!used) close();
  });
}

// True means that the key has been used up. Escape without a menu is passed on, so that it can
// still work on what lies around the field.
bool RecentMeetingsMenu::handleKey(const GdkEventKey& key) {
  const bool inField = gtk_widget_has_focus(GTK_WIDGET(field_.entry()));
  switch (key.keyval) {
    case GDK_KEY_Escape:
      if (!list_) return false;
      // The focus leaves the list before its rows go with the menu.
      field_.focus();
      close();
      return true;
    case GDK_KEY_Down:
      open();
      // With nothing to offer, `open()` leaves `list_` empty and the key is passed on.
      return list_ && gtk_widget_child_focus(list_, GTK_DIR_DOWN);
    case GDK_KEY_Up:
      if (!list_ || inField) return false;
      // There is no row above the first, so the arrow leads back to the field.
      if (!gtk_widget_child_focus(list_, GTK_DIR_UP)) field_.focus();
      return true;
  }
  return false;
}

}  // namespace app
