// Which meetings took place, and who was there.
#pragma once

#include "data/records/record.h"

namespace app {

struct MeetingReportRow {
  RECORD(MeetingReportRow);
  FIELD(std::int64_t, serial, 0);
  FIELD(std::int64_t, sessionId, 0);
  FIELD(std::string, meetingUuid, "");
  FIELD(std::optional<std::string>, topic);
  FIELD(std::optional<std::string>, hostName);
  FIELD(std::optional<std::string>, hostEmail);
  LENIENT_FIELD(std::optional<Time>, startTime);
  LENIENT_FIELD(std::optional<Time>, endTime);
  FIELD(std::int64_t, participants, 0);
  FIELD(std::int64_t, durationMinutes, 0);
  FIELD(std::int64_t, totalParticipantMinutes, 0);
};

struct MeetingReportPage {
  RECORD(MeetingReportPage);
  FIELD(std::vector<MeetingReportRow>, rows);
  FIELD(std::int64_t, page, 0);  ///< the first is 0
  FIELD(std::int64_t, size, 10);
  FIELD(std::int64_t, totalElements, 0);
  FIELD(std::int64_t, totalPages, 0);

  /// The number of the last row on this page among all rows.
  std::int64_t lastShown() const;
};

struct ParticipantReportRow {
  RECORD(ParticipantReportRow);
  FIELD(std::int64_t, serial, 0);
  FIELD(std::optional<std::string>, name);
  FIELD(std::optional<std::string>, email);
  LENIENT_FIELD(std::optional<Time>, joinTime);
  LENIENT_FIELD(std::optional<Time>, leaveTime);
  FIELD(std::int64_t, durationMinutes, 0);
  LENIENT_FIELD(bool, guest, false);
  LENIENT_FIELD(bool, inWaitingRoom, false);
  FIELD(std::int64_t, sessions, 1);  ///< how often the person came
};

}  // namespace app
