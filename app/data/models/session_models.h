// What took place in a meeting, and who is in it now.
#pragma once

#include "data/records/record.h"

namespace app {

/// One time that people met: a meeting that is held again has several.
struct MeetingSessionInfo {
  RECORD(MeetingSessionInfo);
  FIELD(std::int64_t, id);
  FIELD(std::optional<std::string>, title);
  LENIENT_FIELD(std::optional<Time>, startedAt);
  LENIENT_FIELD(std::optional<Time>, endedAt);
  FIELD(std::string, status, "ENDED");
  FIELD(std::int64_t, peakParticipants, 0);
  FIELD(std::optional<std::int64_t>, durationSeconds);
  FIELD(std::int64_t, messageCount, 0);
  FIELD(std::int64_t, attendeeCount, 0);
  FIELD(std::optional<std::int64_t>, recordingCount);

  bool isLive() const { return status == "LIVE"; }
  std::optional<std::string> durationLabel() const;  ///< "1:02:05"
};

/// A recording that the service made.
struct Recording {
  RECORD(Recording);
  FIELD(std::int64_t, id);
  FIELD(std::optional<std::int64_t>, sessionId);
  FIELD(std::string, name, "Recording");
  FIELD(std::string, status, "STARTING");
  LENIENT_FIELD(std::optional<Time>, startedAt);
  LENIENT_FIELD(std::optional<Time>, completedAt);
  FIELD(std::optional<std::int64_t>, durationSeconds);
  FIELD(std::optional<std::int64_t>, fileSize);  ///< in bytes
  FIELD(bool, available, false);
  FIELD(std::optional<std::string>, playbackUrl);
  FIELD(std::optional<std::string>, downloadUrl);

  bool isActive() const { return status == "STARTING" || status == "RECORDING"; }
  std::optional<std::string> durationLabel() const;  ///< "45:07"
  std::optional<std::string> sizeLabel() const;      ///< "1.5 KB"
};

/// Someone who is in a running meeting, as told to those who aren't.
struct LiveParticipant {
  RECORD(LiveParticipant);
  FIELD(std::string, name, "");
  FIELD(std::optional<std::int64_t>, joinedAt);  ///< in seconds since 1970
  FIELD(std::optional<std::string>, identity);
  FIELD(std::optional<std::string>, role);
};

}  // namespace app
