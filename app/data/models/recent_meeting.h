#pragma once

#include "data/records/record.h"

namespace app {

/// A meeting that was joined on this device. The storage service keeps the latest.
struct RecentMeeting {
  RECORD(RecentMeeting);
  FIELD(std::string, meetingUuid);
  FIELD(std::optional<std::string>, publicJoinId);
  FIELD(std::string, title, "Unknown Meeting");
  FIELD(Time, joinedAt);
  FIELD(bool, wasGuest, true);
  FIELD(std::optional<std::string>, guestDisplayName);

  /// What lists show and join with.
  const std::string& displayId() const { return publicJoinId.value_or("").empty() ? meetingUuid : *publicJoinId; }
};

}  // namespace app
