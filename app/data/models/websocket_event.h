#pragma once

#include "data/records/record.h"

namespace app {

WIRE_ENUM(WsEventType, meetingStarted, meetingEnded, meetingUpdated, meetingExpiring, meetingExpiryCancelled,
          participantJoined, participantLeft, participantUpdated, waitingRoomRequested, admitToMeeting, denyEntry,
          participantWaiting, participantRemoved, participantMuted, participantUnmuted, muteAllRequested, handRaised,
          handLowered, roleChanged, localRecordingStarted, localRecordingStopped, localRecordingPermissionChanged,
          sharedMedia, whiteboard, unknown);

/// Something that happened in a meeting, as the realtime channel tells it.
struct WebSocketEvent {
  RECORD(WebSocketEvent);
  FIELD(WsEventType, type);
  FIELD(std::string, eventId);
  FIELD(Time, timestamp);
  FIELD(ValueMap, data);

  /// Reads the body of a frame, in any of the forms that the server uses. None if it is no event.
  static std::optional<WebSocketEvent> parse(std::string_view body);
};

}  // namespace app
