/*
 * Sends a raised or lowered hand to the meeting's realtime destination, and for the user's own
 * hand also keeps the local flag.
 */
#include "providers/room/hands_and_co_hosts.h"

#include "core/constants/ws_destinations.h"
#include "providers/room/room_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

bool tellHand(const std::string& meetingId, const media::Participant& self, bool up) {
  const ValueMap frame{{"type", std::string("PARTICIPANT_EVENT")},
                       {"eventType", std::string(up ? "HAND_RAISED" : "HAND_LOWERED")},
                       {"participantId", self.identity},
                       {"participantName", self.name}};
  return webSocketNotifierProvider()->send(WsDestinations::handRaise(meetingId), frame);
}

bool raiseHand(bool up) {
  const auto room = roomNotifierProvider();
  const auto* self = room->state().self();
  // The flag follows the sending: without a participant of one's own, or when sending fails, it
  // stays as it was.
  if (!self || !tellHand(room->state().meetingUuid, *self, up)) return false;
  localHandRaisedProvider()->set(up);
  return true;
}

}  // namespace app
