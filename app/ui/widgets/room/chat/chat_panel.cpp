/*
 * Assembles the chat panel from tabs, pinned banner, message list and composer, inside an area
 * that accepts dropped files. The open conversation, the rights of the people and the shared
 * bookmark setting all lead to refresh(), which decides what is visible. Among the bookmarks the
 * tabs, the banner and the composer are hidden. A conversation one may not write to shows a note
 * in place of the composer.
 */
#include "ui/widgets/room/chat/chat_panel.h"

#include "providers/room/room_panels.h"
#include "ui/widgets/room/chat/chat_message_list.h"
#include "ui/widgets/room/chat/chat_panel_menu.h"
#include "ui/widgets/room/chat/conversation_tabs.h"
#include "ui/widgets/room/chat/file_drop.h"
#include "ui/widgets/room/chat/pinned_banner.h"

using namespace ui;

namespace app {

void openChatWith(const std::string& meetingId, const std::string& peer) {
  const auto panels = roomPanelsProvider(meetingId);
  panels->close(RoomPanel::chat);  // a panel that opens anew takes the keyboard, also for the same conversation
  // The bookmark setting is shared and would otherwise hide the conversation. It and the peer are
  // set before the panel opens, so the panel comes up with the right content.
  chatShowBookmarksOnlyProvider()->set(false);
  chatNotifierProvider(meetingId)->open(peer);
  panels->openBeside(RoomPanel::chat, peer);
}

ChatPanel::ChatPanel(const RoomPanelPlace& place)
    : chat_(chatNotifierProvider(place.meetingId)), people_(chatPeopleProvider(place.meetingId)) {
  // Made first, since its root goes into the footer below and the callbacks reach it through this
  // object.
  composer_ = new ChatComposer(place.meetingId);
  const auto write = [this] { composer_->focus(); };
  conversations_ = column(0, {make<ConversationTabs>(place.meetingId, write), make<PinnedBanner>(place.meetingId)});
  panel_ = new RoomSidePanel({.title = texts.room_chat,
                              .onClose = place.close,
                              .onBack = [this] { onlyBookmarks_->set(false); },
                              .headerAction = make<ChatPanelMenu>(place.meetingId, write),
                              .body = column(0, {conversations_, make<ChatMessageList>(place.meetingId)}),
                              .footer = column(0, {composer_->root(), blocked_})});
  // Files are turned away among the bookmarks, where the composer that would send them is hidden.
  const auto answer = [this] {
    const bool takesFiles = !onlyBookmarks_->state() && composer_->takesFiles();
    return takesFiles ? FileDrop::Answer{true, texts.chat_dropToSend} : FileDrop::Answer{};
  };
  setRoot(make<FileDrop>(panel_->root(), answer, [this](std::vector<std::string> files) {
            composer_->sendFiles(std::move(files));
          }).id("chat-panel"));
  // Takes any argument, because the two watches below hand over different types.
  const auto follow = [this](auto&&) { refresh(); };
  watch(root(), chat_, &ChatState::activePeer, follow);
  watch(root(), people_, follow);
  watch(root(), onlyBookmarks_, [this](bool on) {
    // Comes before the focus: the composer is hidden among the bookmarks, and a hidden field can't
    // take the keyboard.
    refresh();
    if (!on) composer_->focus();
  });
}

// Outside the bookmarks exactly one of the composer and the note is visible, depending on
// mayWrite. Among them neither is.
void ChatPanel::refresh() {
  const bool isBookmarks = onlyBookmarks_->state(), mayWrite = people_->state().mayWriteTo(chat_->state().activePeer);
  panel_->setTitle(isBookmarks ? texts.chat_bookmarks : texts.room_chat);
  panel_->offerBack(isBookmarks);
  conversations_.visible(!isBookmarks);
  // Noted before the composer is hidden, as hiding a focused widget takes its focus away. If there
  // was focus before and none is left after, the panel itself takes it. A panel that had none
  // doesn't draw the keyboard to itself.
  const GtkWidget* const focus = focusOf(root());
  composer_->root().visible(!isBookmarks && mayWrite);
  if (focus && !focusOf(root())) giveKeyboard(root());  // else nothing would hear Escape
  blocked_.visible(!isBookmarks && !mayWrite).text(people_->state().blockedNote());
}

}  // namespace app
