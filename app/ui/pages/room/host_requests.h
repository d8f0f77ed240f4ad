// What hosts ask of the user, and what they do to the user's microphone and camera.
#pragma once

#include "providers/room/host_orders.h"
#include "providers/room/meeting_events.h"
#include "providers/room/participant_requests_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class HostRequests : public ui::Component {
 public:
  HostRequests(ui::El page, const std::string& meetingId);

 private:
  void ask(const ParticipantRequest& request);
  bool isAboutMe(const MeetingEvent& event) const;

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<ParticipantRequestsNotifier> requests_ = participantRequestsProvider();
  const std::shared_ptr<HostOrders> own_ = hostOrdersProvider();  // the user's mutes of others last with the page
  const std::shared_ptr<MeetingEvents> events_;
  std::optional<std::string> identity_;  // the user's, kept while they are coming back
  Subscription muted_, allMuted_;
};

}  // namespace app
