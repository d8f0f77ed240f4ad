#pragma once

#include "data/records/record.h"

namespace app {

/// The user's preferences that the service keeps. Changes are sent key by key.
struct UserSettings {
  RECORD(UserSettings);
  FIELD(std::optional<std::string>, timeZone);
  FIELD(std::int64_t, defaultMeetingDurationMinutes, 30);
  LENIENT_FIELD(bool, autoCopyInvitation, false);
  LENIENT_FIELD(bool, meetingReminders, true);
  LENIENT_FIELD(bool, incomingCallRing, true);
  LENIENT_FIELD(bool, defaultRequirePasscode, false);
  LENIENT_FIELD(bool, defaultWaitingRoom, false);
  FIELD(std::string, waitingRoomScope, "EVERYONE");  ///< or "EXTERNAL_ONLY"
  LENIENT_FIELD(bool, defaultAuthenticatedOnly, false);
  LENIENT_FIELD(bool, defaultDialInEnabled, false);
  LENIENT_FIELD(bool, hideDialInNumbers, false);
  FIELD(std::optional<std::int64_t>, autoLockMinutes);
  LENIENT_FIELD(bool, autoRecord, false);
  FIELD(std::string, recordingLocation, "CLOUD");  ///< or "LOCAL"
  LENIENT_FIELD(bool, autoTranscript, false);
  FIELD(std::optional<std::int64_t>, retentionDays);  ///< of recordings; none: for ever
};

}  // namespace app
