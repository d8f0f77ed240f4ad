// Who wants to be let in, and who may do what in a running meeting.
#pragma once

#include "data/records/record.h"

namespace app {

/// What lets someone act in a running meeting: guests have nothing but the chat token.
struct MeetingPass {
  std::string meetingId, chatToken;
};

/// Whether somebody may come in, as the service sees it.
struct JoinReadiness {
  bool canStart = false;
  std::string readiness;  ///< "READY", "WAITING", "NOT_STARTED", "ENDED", "DENIED", "SIGN_IN_REQUIRED"
};

struct WaitingParticipant {
  RECORD(WaitingParticipant);
  FIELD(std::string, participantKey, "");  ///< a chat id, or "p:..." for a telephone
  FIELD(std::string, participantName, "Guest");
  FIELD(bool, answeredRing, false);  ///< came because the host rang
  FIELD(std::optional<bool>, isGuest);
  FIELD(std::optional<std::int64_t>, requestedAt);

  std::string initials() const;
  bool isPhone() const { return participantKey.starts_with("p:"); }
};

/// Someone in a meeting to whom a right is given.
struct MeetingMember {
  RECORD(MeetingMember);
  FIELD(std::string, canonicalId, "");  ///< the chat id
  FIELD(std::string, livekitIdentity, "");
  FIELD(std::string, displayName, "");
};

struct LocalRecordingState {
  RECORD(LocalRecordingState);
  LENIENT_FIELD(std::vector<MeetingMember>, recording);  ///< without their chat ids
  LENIENT_FIELD(std::vector<MeetingMember>, permitted);
};

}  // namespace app
