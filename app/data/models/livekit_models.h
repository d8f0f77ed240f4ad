// What lets a participant into the media session of a meeting.
#pragma once

#include "data/records/record.h"

namespace app {

struct LiveKitTokenRequest {
  RECORD(LiveKitTokenRequest);
  FIELD(std::optional<std::string>, participantName);
  FIELD(std::optional<std::string>, meetingPassword);
  FIELD(std::optional<std::string>, guestParticipantId);
  FIELD(std::optional<std::string>, deviceId);
  FIELD(std::optional<std::string>, deviceLabel);
  /// Take the place of the same account on another device.
  FIELD(bool, takeover);
};

struct LiveKitTokenResponse {
  RECORD(LiveKitTokenResponse);
  FIELD(std::string, accessToken);  ///< for the media server
  FIELD(std::string, wsUrl);        ///< its address; may be empty
  FIELD(std::string, roomName);
  FIELD(std::optional<std::string>, participantName);
  FIELD(std::optional<std::string>, participantId);  ///< the identity in the room
  FIELD(bool, host, false);
  FIELD(std::optional<std::int64_t>, expiresAt);
  FIELD(std::optional<std::string>, chatParticipantId);
  FIELD(std::optional<std::string>, chatToken);  ///< for chat and the realtime channel
  FIELD(std::optional<std::int64_t>, sessionEndsInSeconds);
  FIELD(std::optional<std::string>, sessionEndReason);
};

}  // namespace app
