/*
 * Keeps a list of rows in step with the chat state and the two shared settings for bookmarks and
 * meeting events. Changes lead to refresh(), which starts a new list through begin() if the
 * conversation or the filter is another one, then compares the new rows with the remembered count
 * and last key to decide whether to scroll, speak or show the button for new messages. Scrolling
 * and changes in sight lead to look(), which hides that button and marks the conversation read
 * near its end. Visibility is reported separately, by a subscription held while the list can be
 * seen.
 */
#include "ui/widgets/room/chat/chat_message_list.h"

#include "core/utils/window_activity.h"
#include "providers/chat/chat_notice.h"
#include "toolkit/widgets/screen_reader.h"

using namespace ui;

namespace app {

constexpr double kNearEnd = 64;  // pixels: somebody so close to the end of the list follows what is added there

ChatMessageList::ChatMessageList(const std::string& meetingId) : meetingId_(meetingId) {
  root().css("chat-list dark").expand(true, true).id("chat-messages");
  root().add({scroll_, nothing_.align(kCenter, kCenter), newMessages_.visible(false).align(kCenter, kEnd)});
  scroller_ = gtk_scrolled_window_get_vadjustment(scroll_.as<GtkScrolledWindow>());
  on(scroller_, "value-changed", [this] { look(); });

  for (const auto& choice : {showsEvents_, onlyBookmarks_}) {
    watch(root(), choice, [this](bool) {
      if (list_) refresh();  // the first one comes with the messages
    });
  }
  // What counts as a change of the chat here. A further field that alters the rows has to be
  // added, or its change wouldn't reach refresh().
  const auto shown = [](const ChatState& chat) {
    return std::tuple(chat.loading, chat.myChatId, chat.activePeer, chat.messages, chat.edits);
  };
  watch(root(), chat_, shown, [this](const auto&) { refresh(); });
  // offerPins() writes into place_, which begin() creates, so this stands after the watch that
  // leads to refresh().
  watch(root(), people_, &ChatPeople::isModerator, [this](bool mayPin) { offerPins(mayPin); });
  for (const char* signal : {"map", "unmap"}) on(root(), signal, [this] { tellWhetherSeen(); });
  watch(root(), windowHiddenProvider(), [this](bool) { tellWhetherSeen(); });
}

/// While the panel is hidden, as in full screen, a new message needs a notice.
bool ChatMessageList::isSeen() const {
  return gtk_widget_get_mapped(root()) && !windowHiddenProvider()->state() && !source_.onlyBookmarks;
}
// Holding the subscription is what reports the panel as shown. An empty one in its place ends
// that.
void ChatMessageList::tellWhetherSeen() { onScreen_ = isSeen() ? chat_->showPanel() : Subscription(); }

void ChatMessageList::refresh() {
  const ChatState& chat = chat_->state();
  const Source source{.onlyBookmarks = onlyBookmarks_->state(), .peer = chat.activePeer, .myChatId = chat.myChatId};
  // Must come before the comparisons below, since begin() resets the count and isKnown_ that they
  // use.
  if (!list_ || source != source_) begin(source);
  // Takes the old value while storing the new one. The refresh that ends loading still sees false,
  // so the messages that were already there aren't read out. From the next refresh on, new ones
  // are.
  const bool wasKnown = std::exchange(isKnown_, !chat.loading);

  auto rows =
      chatRows(source.onlyBookmarks ? chat.bookmarked() : chat.conversation(source.peer), chat, showsEvents_->state());
  const char* nothing = source.onlyBookmarks ? texts.chat_bookmarksEmpty : texts.chat_noMessages;
  nothing_.text(chat.loading ? texts.commonLoading : nothing).visible(rows.empty());

  // Both halves are needed. Ten rows that become twelve with the same last key only gained older
  // ones, and a deleted last row changes the key but lowers the count.
  const bool isNew = rows.size() > count_ && rows.back().key != last_;
  const bool isTold = isNew && !rows.back().message->isSystem();
  // Has to be worked out before the rows are shown, because added rows move the end that
  // isNearEnd() measures from.
  const bool follows = count_ == 0 || isNearEnd() || (isNew && rows.back().isMine);
  if (isTold && wasKnown && isSeen() && !rows.back().isMine) {
    const auto [sender, text] = chatNotice(*rows.back().message);
    tellScreenReaders(sender + ": " + text);
  }
  count_ = rows.size();
  // Taken before the next line moves the rows away.
  last_ = rows.empty() ? "" : rows.back().key;
  showChatRows(*list_, std::move(rows), place_);
  if (isNew && follows) list_->scrollToEnd();
  if (isTold) newMessages_.visible(!follows);
}

/// Another conversation is another list, which opens at its own end.
void ChatMessageList::begin(const Source& source) {
  // Set first, because tellWhetherSeen() reads the bookmark filter from it.
  source_ = source;
  tellWhetherSeen();
  place_ = placeFor(source);
  // The new place has no pin action yet, and the watch on the moderator role reports changes of
  // the role, not of the conversation.
  offerPins(people_->state().isModerator);
  // With no rows counted, look() does nothing and the next refresh() follows to the end.
  count_ = 0;
  isKnown_ = false;
  newMessages_.visible(false);
  list_ = new LongList(LongList::Opens::atEnd);
  content_.clear().add(list_->root());
  watch(list_->root(), list_->inSight(), [this](const LongList::InSight&) { look(); });
}

std::shared_ptr<ChatPlace> ChatMessageList::placeFor(const Source& source) {
  const auto place = std::make_shared<ChatPlace>(ChatPlace{.myChatId = source.myChatId, .links = links_, .dark = true});
  const auto showField = [this] { onlyBookmarks_->set(false); };  // beside the bookmarks there is none
  place->reply = [=, this](const ChatMessage& message) { chat_->startReply(message), showField(); };
  place->edit = [=, this](const ChatMessage& message) { chat_->startEdit(message), showField(); };
  place->remove = [this](const ChatMessage& message) { spawn(remove(message)); };
  place->bookmark = [this](const ChatMessage& message) { spawn(toggleBookmark(message)); };
  place->chat = chat_;
  place->sounds = sounds_;
  place->pictures = pictures_;
  return place;
}

// Changes the place that existing rows already share, so a menu that asks for its items afterwards
// goes by the new right without new rows.
void ChatMessageList::offerPins(bool mayPin) {
  place_->pin = nullptr;
  if (mayPin) place_->pin = [this](const ChatMessage& message) { spawn(togglePin(message)); };
}

// With an upper end of 2000, a value of 1340 and a page of 600, the bottom is at 1940. The
// remaining 60 are within 64, so this counts as near.
bool ChatMessageList::isNearEnd() const {
  const double bottom = gtk_adjustment_get_value(scroller_) + gtk_adjustment_get_page_size(scroller_);
  return gtk_adjustment_get_upper(scroller_) - bottom <= kNearEnd;
}

// Among the bookmarks only the button is hidden: reaching their end says nothing about how far a
// conversation was read.
void ChatMessageList::look() {
  if (count_ == 0 || !gtk_widget_get_mapped(root()) || !isNearEnd()) return;
  newMessages_.visible(false);
  if (!source_.onlyBookmarks) chat_->markRead();
}

// What is done with messages.

Task<void> ChatMessageList::remove(ChatMessage message) {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.commonDelete,
                                                    .message = texts.chat_deleteConfirm,
                                                    .confirmLabel = texts.commonDelete,
                                                    .kind = AppModalKind::destructive});
  // Only an explicit yes deletes. The id is read unchecked here and in the two methods below,
  // which relies on chatMessageActions() offering these actions for sent messages only.
  if (yes == true && !chat_->deleteMessage(*message->id)) showAppToast(root(), texts.room_connectingRealtime);
}

Task<void> ChatMessageList::togglePin(ChatMessage message) {
  if (!co_await chat_->togglePin(*message->id, !message->pinnedAt)) showAppToast(root(), texts.chat_pinFailed);
}

Task<void> ChatMessageList::toggleBookmark(ChatMessage message) {
  if (!co_await chat_->toggleBookmark(*message->id, !message->bookmarked))
    showAppToast(root(), texts.chat_bookmarkFailed);
}

}  // namespace app
