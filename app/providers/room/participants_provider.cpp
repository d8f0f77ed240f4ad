/*
 * Sends the user's raised or lowered hand over the realtime channel and records it locally only if
 * send() reports success, so after a failure the local flag keeps its former value.
 */
#include "providers/room/participants_provider.h"

#include "core/constants/ws_destinations.h"
#include "providers/room/room_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

bool raiseHand(bool up) {
  const auto room = roomNotifierProvider();
  const auto* self = room->state().self();
  const ValueMap frame{{"type", std::string("PARTICIPANT_EVENT")},
                       {"eventType", std::string(up ? "HAND_RAISED" : "HAND_LOWERED")},
                       {"participantId", self ? self->identity : ""},
                       {"participantName", self ? self->name : ""}};
  if (!webSocketNotifierProvider()->send(WsDestinations::handRaise(room->state().meetingUuid), frame)) return false;
  localHandRaisedProvider()->set(up);
  return true;
}

}  // namespace app
