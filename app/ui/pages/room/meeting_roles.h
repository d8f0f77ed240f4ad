// Who is a co-host. Events tell it, and so does the media server, also while the realtime channel is away.
#pragma once

#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_events.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingRoles : public ui::Component {
 public:
  MeetingRoles(ui::El page, const std::string& meetingId);

 private:
  void hear(const MeetingEvent& event);
  void follow(const RoomState& room);
  void tell();

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  const std::shared_ptr<MeetingEvents> events_;
  std::set<std::string> marked_;  // as co-hosts, by the media server
  std::optional<bool> isCoHost_;  // the user, once they are in
  Subscription changed_;
};

}  // namespace app
