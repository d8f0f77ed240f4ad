// What plans a meeting, and what changes one.
#pragma once

#include "data/records/record.h"

namespace app {

struct MeetingCreateRequest {
  RECORD(MeetingCreateRequest);
  FIELD(std::string, title);
  FIELD(std::optional<std::string>, description);
  // Both times are plain values here, even for a meeting with noFixedTime or instant set; in the
  // update request they are optional.
  FIELD(Time, scheduledStartTime);
  FIELD(Time, scheduledEndTime);
  // The defaults from here to participantScreenShareOn equal those in MeetingModel; keep the two
  // in step.
  FIELD(std::int64_t, maxParticipants, 100);
  FIELD(bool, isPasswordProtected, false);
  FIELD(std::optional<std::string>, meetingPassword);
  FIELD(bool, waitingRoomEnabled, false);
  FIELD(bool, dialInEnabled, false);
  FIELD(bool, ringAtStart, false);
  FIELD(bool, recordingEnabled, false);
  FIELD(bool, joinBeforeHost, false);
  FIELD(bool, muteOnEntry, false);
  FIELD(bool, allowParticipantRename, true);
  FIELD(bool, autoRecord, false);
  FIELD(std::string, recordingLocation, "CLOUD");  ///< or "LOCAL"
  FIELD(bool, participantAudioOn, true);
  FIELD(bool, hostVideoOn, true);
  FIELD(bool, participantVideoOn, true);
  FIELD(bool, participantScreenShareOn, true);
  FIELD(std::optional<std::string>, recurrenceUnit);  ///< "DAY", "WEEK" or "MONTH"
  FIELD(std::optional<std::int64_t>, recurrenceInterval);
  // Text rather than a Time, so it names a day without an hour or zone.
  FIELD(std::optional<std::string>, recurrenceEndDate);  ///< "2026-12-24"
  FIELD(std::optional<std::int64_t>, recurrenceOccurrences);
  // A list here, but one comma-separated string in MeetingModel: "MONDAY,THURSDAY" there is two
  // entries here.
  FIELD(std::optional<std::vector<std::string>>, recurrenceDaysOfWeek);  ///< "MONDAY" ...
  FIELD(std::optional<std::string>, recurrenceMonthlyMode);              ///< "DAY_OF_MONTH" or "NTH_WEEKDAY"
  FIELD(std::optional<std::int64_t>, recurrenceDayOfMonth);
  FIELD(std::optional<std::int64_t>, recurrenceNth);
  FIELD(std::optional<std::string>, recurrenceNthWeekday);
  FIELD(bool, noFixedTime, false);
  // MeetingModel calls its counterpart isRecurringRoom.
  FIELD(bool, recurringRoom, false);
  FIELD(bool, instant, false);  ///< begins now
  // The zone in which it was planned.
  FIELD(std::optional<std::int64_t>, hostTzOffsetMinutes);
  FIELD(std::optional<std::string>, hostTimeZone);
};

/// What is missing stays as it is.
struct MeetingUpdateRequest {
  RECORD(MeetingUpdateRequest);
  FIELD(std::string, title);
  FIELD(std::optional<std::string>, description);
  FIELD(std::optional<Time>, scheduledStartTime);
  FIELD(std::optional<Time>, scheduledEndTime);
  FIELD(std::optional<std::int64_t>, maxParticipants);
  // A plain bool has no missing state: left untouched it holds false, so a caller who wants to
  // keep the current setting must copy it in. The same goes for waitingRoomEnabled and
  // dialInEnabled.
  FIELD(bool, isPasswordProtected, false);
  FIELD(std::optional<std::string>, meetingPassword);
  FIELD(bool, waitingRoomEnabled, false);
  FIELD(bool, dialInEnabled, false);
  // Empty differs from false here: empty leaves the setting alone, false turns it off.
  FIELD(std::optional<bool>, ringAtStart);
  FIELD(std::optional<bool>, recordingEnabled);
  FIELD(std::optional<bool>, participantAudioOn);
  // This and the next two hold true when left untouched, so copy the meeting's values in;
  // participantAudioOn above can be left empty instead.
  FIELD(bool, hostVideoOn, true);
  FIELD(bool, participantVideoOn, true);
  FIELD(bool, participantScreenShareOn, true);
  FIELD(std::optional<std::int64_t>, hostTzOffsetMinutes);
  FIELD(std::optional<std::string>, hostTimeZone);
  // Has no counterpart in the create request; MeetingModel lists the values.
  FIELD(std::optional<std::string>, chatPermission);
  FIELD(std::optional<bool>, joinBeforeHost);
  FIELD(std::optional<bool>, muteOnEntry);
  FIELD(std::optional<bool>, allowParticipantRename);
  FIELD(std::optional<bool>, autoRecord);
  FIELD(std::optional<std::string>, recordingLocation);
  // Needed because an empty recurrenceEndDate or recurrenceOccurrences means unchanged, so neither
  // could express that a series loses its end.
  FIELD(std::optional<std::string>,
        recurrenceEndRule);  ///< "NONE", "BY_DATE" or "AFTER_OCCURRENCES"
  FIELD(std::optional<std::string>, recurrenceUnit);
  FIELD(std::optional<std::int64_t>, recurrenceInterval);
  FIELD(std::optional<std::string>, recurrenceEndDate);
  FIELD(std::optional<std::int64_t>, recurrenceOccurrences);
  FIELD(std::optional<std::vector<std::string>>, recurrenceDaysOfWeek);
};

}  // namespace app
