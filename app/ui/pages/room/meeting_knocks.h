// Tells a host who has come to the waiting room, and offers to let them in.
#pragma once

#include <set>

#include "providers/room/room_panels.h"
#include "providers/room/waiting_room_provider.h"
#include "services/desktop_notifications.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingKnocks : public ui::Component {
 public:
  MeetingKnocks(ui::El page, const std::string& meetingId);
  ~MeetingKnocks() override { stopNotifying(); }

 private:
  using Waiting = std::vector<WaitingParticipant>;
  void follow(const Waiting& waiting);
  void announce(const WaitingParticipant& newcomer);
  void showList();
  Task<void> admit(std::string participantKey);
  void notify(const Waiting& waiting, size_t newcomers);
  void stopNotifying();

  const std::string key_;  // of the desktop's notification
  const std::shared_ptr<DesktopNotifications> notifications_ = desktopNotificationsProvider();
  bool isNotified_ = false;
  const std::shared_ptr<WaitingRoomParticipantsNotifier> waiting_;
  const std::shared_ptr<RoomPanelsNotifier> panels_;
  std::set<std::string> known_;  // by key
  std::string announced_;        // the last one
};

}  // namespace app
