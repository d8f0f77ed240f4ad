/*
 * Shows the tabs of the chat's conversations and opens the one that is pressed. Changes in the
 * chat or its people lead to refresh(), which builds the tabs from both states and remembers the
 * former order. After a change in the chat, revealNewMessages() also compares the unread counts
 * with the last ones and glides to a tab whose count has risen. The records of sorting and
 * scrolling then let isSeenAtItsPlace() drop presses that were meant for another tab.
 */
#include "ui/widgets/room/chat/conversation_tabs.h"

#include <algorithm>
#include <cmath>

#include "core/utils/initials.h"
#include "core/utils/text.h"
#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/list.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/room/chat/new_chat_picker.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

// Cuts only where a cursor could stand, so an emoji or a letter with its accents stays whole. A
// name of 15 letters has no such place left inside after the fifteenth and is returned as it is.
// One of 16 keeps 15 and gets an ellipsis, which comes on top of the limit.
std::string truncateChipLabel(const std::string& name) {
  constexpr int kLongest = 15;
  const std::string label = inOneLine(name);
  const int length = int(g_utf8_strlen(label.c_str(), -1));
  // Pango wants one entry for each character and one more for the end of the text.
  std::vector<PangoLogAttr> letters(std::size_t(length) + 1);
  pango_get_log_attrs(label.c_str(), int(label.size()), -1, pango_language_get_default(), letters.data(), length + 1);
  for (int letter = 1, seen = 0; letter < length; ++letter) {
    if (!letters[std::size_t(letter)].is_cursor_position || ++seen < kLongest) continue;
    // The loop counts characters but substr() counts bytes, and these differ beyond ASCII.
    const char* end = g_utf8_offset_to_pointer(label.c_str(), letter);
    return trimmed(label.substr(0, std::size_t(end - label.c_str()))) + "…";
  }
  return label;
}

ConversationTabs::ConversationTabs(const std::string& meetingId, Action onChosen)
    : chat_(chatNotifierProvider(meetingId)),
      people_(chatPeopleProvider(meetingId)),
      onChosen_(std::move(onChosen)),
      to_(text("", "chat-to").align(kStart)),
      line_(scrollSideways(peers_)),
      newChat_(pressable(row(5, {icon("add", 13), wholeCaption(texts.chat_newChat)}), texts.chat_newChat,
                         "chat-tab new", [this] { return beginAnother(); })) {
  setRoot(column(6, {to_, row(4, {everyone_, line_.expand(), newChat_.id("new-chat")})})
              .css("chat-tabs")
              .role(ATK_ROLE_PAGE_TAB_LIST)
              .label(texts.chat_to));
  // Rather have some tabs out of sight than none that can be read.
  gtk_scrollable_set_hscroll_policy(line_.child().as<GtkScrollable>(), GTK_SCROLL_NATURAL);
  // The tabs have to be refreshed first, since the search for the writer's tab goes through the
  // widgets that are there.
  watch(root(), chat_, [this](auto&&) { refresh(), revealNewMessages(); });
  watch(root(), people_, [this](auto&&) { refresh(); });
}

void ConversationTabs::refresh() {
  const ChatState& chat = chat_->state();
  const ChatPeople& people = people_->state();
  const auto tabOf = [&](const std::string& chatId) {
    const ChatPerson* person = people.find(chatId);
    return Tab{.chatId = chatId,
               .name = chatId.empty() ? std::string(texts.chat_everyone)
                       : person       ? person->name
                                      : chat.peerName(chatId),
               .unread = chat.unreadFor(chatId),
               .isOpen = chatId == chat.activePeer};
  };
  const auto order = chat.privateConversations();
  // Only a changed order replaces the former one. Else any other news, such as an unread count,
  // would make both the same and presses would pass unchecked.
  if (order != order_) {
    former_ = std::exchange(order_, order);
    sorted_.begin();
  }
  std::vector<Tab> tabs;
  for (const std::string& peer : order) tabs.push_back(tabOf(peer));

  to_.text(texts.chat_to + (" " + tabOf(chat.activePeer).name));
  const auto build = [this](const Tab& one) { return tab(one); };
  showItems(everyone_, std::vector{tabOf("")}, &Tab::chatId, build);
  showItems(peers_, tabs, &Tab::chatId, build);
  line_.visible(!tabs.empty());
  newChat_.visible(people.offersNewChat());
}

El ConversationTabs::tab(const Tab& tab) {
  const El disc = tab.chatId.empty() ? icon("groups-fill", 11) : text(initialsOf(tab.name)).centered();
  const El content = row(6, {disc.css("chat-disc").align(kCenter, kCenter), wholeCaption(truncateChipLabel(tab.name))});
  // The open conversation has no badge, even if its count isn't zero yet.
  if (tab.unread > 0 && !tab.isOpen)
    content.add(text(badgeText(tab.unread)).centered().css("badge").align(kCenter, kCenter));
  // Captures the id by value, because the Tab lives only as long as refresh() runs. The tab for
  // everyone has a fixed place and needs no check.
  const El button = pressable(content, tab.name, "chat-tab", [this, id = tab.chatId] {
    if (id.empty() || isSeenAtItsPlace(id)) open(id);
  });
  return setChecked(button.role(ATK_ROLE_PAGE_TAB).id(tab.chatId.empty() ? "chat-everyone" : tab.chatId.c_str()),
                    tab.isOpen);
}

/// Somebody may write at any moment, and their tab then takes the place of another one, from under the pointer.
bool ConversationTabs::isSeenAtItsPlace(const std::string& peer) const {
  // Say the order was A, B and is now C, A, B. While sorted_ holds, a press on C is dropped, as A
  // stood at place 0, and one on A too, as B stood at place 1. B is now at place 2, where there
  // was no tab, so it opens.
  const auto place = std::size_t(std::ranges::find(order_, peer) - order_.begin());
  return !scrolled_ && (!sorted_ || place >= former_.size() || former_[place] == peer);
}

void ConversationTabs::open(const std::string& chatId) {
  chat_->open(chatId);
  onChosen_();
}

Task<void> ConversationTabs::beginAnother() {
  const auto chosen = co_await showNewChatPicker(newChat_, people_->state().offered(), chat_->state().activePeer);
  if (chosen) open(*chosen);
}

/// Scrolls to somebody who has just written privately.
void ConversationTabs::revealNewMessages() {
  // The counts are replaced at every call, so each rise is seen once. From 1 to 3 scrolls, from 3
  // to 0 doesn't, and somebody without an earlier count is taken as new.
  const auto before = std::exchange(unread_, chat_->state().unread);
  for (const auto& [peer, count] : unread_) {
    const auto known = before.find(peer);
    if (peer.empty() || (known != before.end() && known->second >= count)) continue;
    GList* tabs = gtk_container_get_children(peers_.as<GtkContainer>());
    for (GList* each = tabs; each; each = each->next)
      if (gtk_widget_get_name(GTK_WIDGET(each->data)) == peer) spawn(glideTo(GTK_WIDGET(each->data)));
    // Frees the list only, as the widgets in it belong to their container.
    g_list_free(tabs);
    // One tab at a time: if several counts have risen, the first in the order of the map wins.
    return;
  }
}

Task<void> ConversationTabs::glideTo(WidgetMark tab) {
  co_await painted(root());  // it may be new, and have no place yet
  // The tab may have gone during the wait. Its widget is used only for measuring, before the steps
  // below begin to wait again.
  GtkWidget* widget = tab.get();
  if (!widget) co_return;
  int left = 0;
  gtk_widget_translate_coordinates(widget, line_, 0, 0, &left, nullptr);
  GtkAdjustment* position = gtk_scrolled_window_get_hadjustment(line_.as<GtkScrolledWindow>());
  const double from = gtk_adjustment_get_value(position);
  const double page = gtk_adjustment_get_page_size(position);
  // The scroll position that puts the tab in the middle. With from 100, left 300, a width of 80
  // and a page of 200 it is 340. If the content is 500 wide, the clamp below makes that 300, and
  // the way is 200.
  const double middle = from + left + (gtk_widget_get_allocated_width(widget) - page) / 2;
  const double way = std::clamp(middle, 0., std::max(0., gtk_adjustment_get_upper(position) - page)) - from;
  if (std::abs(way) < 1) co_return;
  // From here on, presses on private tabs are dropped while scrolled_ holds, because the tabs move
  // under the pointer.
  scrolled_.begin();
  constexpr int kSteps = 16;
  for (int step = 1; step <= kSteps; ++step) {
    // Fast at first and slow at the end: after 8 of 16 steps three quarters of the way are done,
    // and the last step lands exactly on the target. The whole takes about a quarter of a second.
    const double rest = 1 - double(step) / kSteps;
    gtk_adjustment_set_value(position, from + way * (1 - rest * rest));
    co_await sleepFor(16ms);
  }
}

}  // namespace app
