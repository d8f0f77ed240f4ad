// Keeps the chat while its panel is closed, with drafts and uploads, and tells of new messages.
#pragma once

#include "providers/chat/chat_people.h"
#include "providers/preferences/display_prefs_provider.h"
#include "providers/room/room_panels.h"
#include "services/desktop_notifications.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingChat : public ui::Component {
 public:
  MeetingChat(ui::El page, const std::string& meetingId);
  ~MeetingChat() override { stopNotifying(); }

 private:
  void follow(const ChatState& chat);
  void announce(const ChatMessageModel& message);
  void stopNotifying();
  void openFrom(const std::string& notification);

  const std::string meetingId_;
  const std::string key_;  // of its notifications: a newer one takes the place of the one before
  const std::shared_ptr<ChatNotifier> chat_;
  const std::shared_ptr<ChatPeopleNotifier> people_;  // tells the chat what may not be sent
  const std::shared_ptr<RoomPanelsNotifier> panels_;
  const std::shared_ptr<DisplayPrefsNotifier> prefs_ = displayPrefsProvider();
  const std::shared_ptr<DesktopNotifications> notifications_ = desktopNotificationsProvider();
  ChatMessage told_;
  std::string notifiedPeer_;  // whose message was notified last; later messages may have had no notification
  int failedUploads_ = 0;
  bool isNotified_ = false;
};

}  // namespace app
