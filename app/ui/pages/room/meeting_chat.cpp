/*
 * Follows the chat's state for as long as the meeting page exists and tells of unread messages,
 * first in the app and, if the user may not be looking, on the desktop. follow() compares each new
 * state with what it remembers of the last, so every piece of news is told once. A tap on the
 * notification comes back through openFrom().
 */
#include "ui/pages/room/meeting_chat.h"

#include "providers/chat/chat_notice.h"
#include "ui/pages/room/desktop_told.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_panel.h"
#include "ui/widgets/shell/fullscreen_mode.h"

using namespace ui;

namespace app {

MeetingChat::MeetingChat(El page, const std::string& meetingId)
    : meetingId_(meetingId),
      key_("chat:" + meetingId),
      chat_(chatNotifierProvider(meetingId)),
      people_(chatPeopleProvider(meetingId)),
      panels_(roomPanelsProvider(meetingId)) {
  setRoot(page);
  watch(root(), chat_, [this](const ChatState& chat) { follow(chat); });
  watch(root(), notificationTapProvider(), [this](const std::string& key) { openFrom(key); });
}

void MeetingChat::follow(const ChatState& chat) {
  // Only a rise is told: from 1 to 2 shows the toast, from 2 back to 0 just updates the count.
  if (std::exchange(failedUploads_, chat.failedUploads) < chat.failedUploads)
    showAppToast(root(), texts.chat_uploadFailed);
  if (chat.unread.empty()) stopNotifying();
  if (std::exchange(told_, chat.latestUnread) != chat.latestUnread) announce(*chat.latestUnread);
}

void MeetingChat::announce(const ChatMessageModel& message) {
  if (!prefs_->state().showChatPreviews) return;
  // Everybody reads what appears on a shared screen.
  const bool isSecret = message.recipientChatId && roomNotifierProvider()->state().screenWanted;
  // While the user is sharing the screen, a private message is announced without its sender or
  // text.
  const auto [title, text] = isSecret ? ChatNotice{texts.room_chat, texts.chat_newMessages} : chatNotice(message);
  showAppToast(root(), title + ": " + text, std::chrono::seconds(4));
  if (!isDesktopTold(root())) return;
  notifications_->show(key_, title, text);
  isNotified_ = true;
  notifiedPeer_ = chat_->state().peerOf(message);
}

void MeetingChat::stopNotifying() {
  // The flag is reset in the same step, so further calls, also the destructor's, withdraw nothing
  // twice.
  if (std::exchange(isNotified_, false)) notifications_->withdraw(key_);
}

void MeetingChat::openFrom(const std::string& notification) {
  if (notification != key_) return;
  // Takes the tap back, so that a later one on the same key is a change again.
  notificationTapProvider()->set("");
  fullscreenModeProvider()->exit();
  openChatWith(meetingId_, notifiedPeer_);
}

}  // namespace app
