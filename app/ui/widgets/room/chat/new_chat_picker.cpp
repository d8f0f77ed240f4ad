/*
 * Shows a searchable list of people, with everyone as a further choice, in a menu anchored to the
 * button that opened it. Each change of the search field runs refresh(), which filters a fresh
 * copy of people_ into shown_ and rebuilds the rows. A click on a row or Enter in the field calls
 * close_ with a chat id, which becomes the result that showNewChatPicker() awaits. An empty id is
 * a real choice, everyone, and differs from no result at all.
 */
#include "ui/widgets/room/chat/new_chat_picker.h"

#include "core/utils/text.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/search_field.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 248, kHeight = 320;

class NewChatPicker : public Component {
 public:
  NewChatPicker(std::vector<ChatPerson> people, std::string current, Close<std::string> close)
      : people_(std::move(people)), current_(std::move(current)), close_(std::move(close)) {
    list_ = scroll(rows_->root());
    gtk_scrolled_window_set_propagate_natural_height(list_.as<GtkScrolledWindow>(), TRUE);
    setRoot(column(0, {search_->root().css("chat-search"), list_, nobody_}).css("chat-picker"));
    search_->onChange([this] { refresh(); });
    search_->onSubmit([this] {
      // Enter takes the topmost match, without any row being focused. If nobody matches, it does
      // nothing and the picker stays open.
      if (!shown_.empty()) close_(shown_.front().chatId);
    });
    onEvent(GTK_WIDGET(search_->entry()), "key-press-event", [this](GdkEvent* event) {
      // Down leads from the field into the rows. If no row can take the focus, this is false and
      // the entry gets the key as usual.
      return event->key.keyval == GDK_KEY_Down && gtk_widget_child_focus(list_, GTK_DIR_DOWN);
    });
    // Fills the list for the first time, as onChange() only tells of later input.
    refresh();
    search_->focus();
  }

 private:
  void refresh() {
    const std::string query = forSearch(trimmed(search_->value()));
    // Starts from all people each time, so that deleting letters brings back those who were
    // filtered out.
    shown_ = people_;
    // Everyone is put first but before the filter, so this row too has to match what was typed.
    // With an empty query, find() gives 0 for each name and all rows stay.
    shown_.insert(shown_.begin(), {.chatId = "", .name = texts.chat_everyone});
    std::erase_if(shown_, [&](const ChatPerson& one) { return forSearch(one.name).find(query) == std::string::npos; });
    list_.visible(!shown_.empty());
    nobody_.visible(shown_.empty());
    showItems(*rows_, shown_, &ChatPerson::chatId, [this](const ChatPerson& one) {
      const El line = row(10, {icon(one.chatId.empty() ? "groups" : "person", 18), text(one.name).expand()});
      // Keeps its own copy of the id, since shown_ is replaced at the next input while `one`
      // refers into it.
      const El item = pressable(line, one.name, "menu-item", [this, id = one.chatId] { close_(id); });
      // The conversation that is open now is checked; an empty current_ checks the row for
      // everyone.
      return one.chatId == current_ ? setChecked(item, true) : item;
    });
  }

  const std::vector<ChatPerson> people_;
  const std::string current_;
  const Close<std::string> close_;
  std::vector<ChatPerson> shown_;
  TextField* const search_ = searchField("chat-search", texts.chat_searchPeople);
  LongList* const rows_ = new LongList;
  El list_;
  const El nobody_ = text(texts.chat_noPeopleFound, "secondary").margin(16, 16).align(kCenter);
};

}  // namespace

Task<std::optional<std::string>> showNewChatPicker(GtkWidget* opener, std::vector<ChatPerson> people,
                                                   std::string current) {
  // May run only once, as it moves the people and the current id out of the coroutine's
  // parameters. Those live in its frame until the menu is closed, so holding them by reference is
  // fine.
  const auto build = [&](Close<std::string> close) {
    return make<NewChatPicker>(std::move(people), std::move(current), std::move(close));
  };
  // Equal least and greatest widths keep the menu from changing its width as names are filtered.
  // It scrolls by itself, so that the search field stays in place above the list.
  const MenuOptions options{.css = "room-menu",
                            .minWidth = kWidth,
                            .maxWidth = kWidth,
                            .maxHeight = kHeight,
                            .role = ATK_ROLE_DIALOG,
                            .scrollsItself = true};
  co_return co_await showAnchoredContent<std::string>(opener, build, options);
}

}  // namespace app
