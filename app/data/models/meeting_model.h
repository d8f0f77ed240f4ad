// A meeting as the service describes it, and who was invited to it or has been there.
#pragma once

#include "data/records/record.h"

namespace app {

WIRE_ENUM(MeetingStatus, scheduled, started, ended, cancelled);
WIRE_ENUM(ParticipantRole, host, moderator, participant);
WIRE_ENUM(InvitationStatus, invited, accepted, declined, pending);
WIRE_ENUM(ConnectionQuality, excellent, good, poor, unknown);

struct ParticipantResponse {
  RECORD(ParticipantResponse);
  FIELD(std::int64_t, id);
  FIELD(std::optional<std::int64_t>, userId);
  FIELD(std::optional<std::string>, username);
  FIELD(std::optional<std::string>, firstName);
  FIELD(std::optional<std::string>, lastName);
  FIELD(std::optional<std::string>, participantName);
  FIELD(std::optional<std::string>, participantEmail);
  FIELD(std::optional<std::string>, avatarUrl);
  FIELD(ParticipantRole, participantRole);
  FIELD(InvitationStatus, invitationStatus);
  LENIENT_FIELD(std::optional<Time>, joinTime);
  LENIENT_FIELD(std::optional<Time>, leaveTime);
  FIELD(bool, isMuted, false);
  FIELD(bool, isVideoEnabled, true);
  FIELD(ConnectionQuality, connectionQuality, ConnectionQuality::unknown);

  std::string fullName() const;
  std::string initials() const;
};

/// A meeting, a whole series of them, or (with a session id) one past session of a meeting.
struct MeetingModel {
  RECORD(MeetingModel);
  FIELD(std::int64_t, id);
  FIELD(std::string, meetingUuid);
  FIELD(std::string, title);
  FIELD(std::optional<std::string>, description);
  FIELD(std::int64_t, hostUserId);
  FIELD(std::string, hostUsername);
  FIELD(std::optional<std::string>, hostFirstName);
  FIELD(std::optional<std::string>, hostLastName);
  LENIENT_FIELD(Time, scheduledStartTime, Time());
  LENIENT_FIELD(Time, scheduledEndTime, Time());
  LENIENT_FIELD(std::optional<Time>, actualStartTime);
  LENIENT_FIELD(std::optional<Time>, actualEndTime);
  FIELD(std::optional<std::int64_t>, allowedDurationMinutes);
  LENIENT_FIELD(std::optional<Time>, countdownStartedAt);
  LENIENT_FIELD(std::optional<Time>, expiresAt);
  FIELD(MeetingStatus, meetingStatus);
  FIELD(std::int64_t, maxParticipants, 100);
  FIELD(bool, isPasswordProtected, false);
  FIELD(std::optional<std::string>, meetingPassword);
  FIELD(bool, waitingRoomEnabled, false);
  FIELD(bool, dialInEnabled, false);
  FIELD(std::optional<std::string>, dialInPin);
  FIELD(bool, ringAtStart, false);
  FIELD(bool, recordingEnabled, false);
  FIELD(bool, joinBeforeHost, false);
  FIELD(bool, muteOnEntry, false);
  FIELD(bool, allowParticipantRename, true);
  FIELD(bool, autoRecord, false);
  FIELD(std::string, recordingLocation, "CLOUD");  ///< or "LOCAL"
  FIELD(bool, isPersonal, false);                  ///< the host's own room

  FIELD(std::optional<std::int64_t>, sessionId);
  LENIENT_FIELD(std::optional<Time>, sessionStartedAt);
  LENIENT_FIELD(std::optional<Time>, sessionEndedAt);
  FIELD(std::optional<std::int64_t>, sessionParticipants);
  FIELD(std::optional<bool>, sessionHasChat);
  FIELD(bool, hasRecording, false);

  // The zone in which the host planned it.
  FIELD(std::optional<std::int64_t>, hostTzOffsetMinutes);
  FIELD(std::optional<std::string>, hostTimeZone);

  // What people may send.
  FIELD(bool, participantAudioOn, true);
  FIELD(bool, hostVideoOn, true);
  FIELD(bool, participantVideoOn, true);
  FIELD(bool, participantScreenShareOn, true);
  FIELD(std::string, chatPermission, "EVERYONE");  ///< or "GROUP_ONLY", "HOSTS_ONLY", "NO_ONE"

  FIELD(std::optional<std::string>, calendarType);
  FIELD(std::optional<std::string>, recurrenceGroupId);
  FIELD(std::optional<std::string>, recurrenceUnit);  ///< "DAY", "WEEK" or "MONTH"
  FIELD(std::optional<std::int64_t>, recurrenceInterval);
  FIELD(std::optional<std::string>, recurrenceEndDate);
  FIELD(std::optional<std::int64_t>, recurrenceOccurrences);
  FIELD(std::optional<std::string>, recurrenceDaysOfWeek);   ///< "MONDAY,THURSDAY"
  FIELD(std::optional<std::string>, recurrenceMonthlyMode);  ///< "DAY_OF_MONTH" or "NTH_WEEKDAY"
  FIELD(std::optional<std::int64_t>, recurrenceDayOfMonth);
  FIELD(std::optional<std::int64_t>, recurrenceNth);
  FIELD(std::optional<std::string>, recurrenceNthWeekday);
  FIELD(bool, noFixedTime, false);
  FIELD(bool, isRecurringRoom, false);
  LENIENT_FIELD(std::optional<Time>, nextOccurrence);
  FIELD(std::optional<std::string>, seriesPublicId);

  FIELD(std::optional<std::string>, livekitRoomName);
  LENIENT_FIELD(std::optional<Time>, createdAt);
  LENIENT_FIELD(std::optional<Time>, updatedAt);
  FIELD(std::int64_t, participantCount, 0);
  FIELD(std::int64_t, invitedCount, 0);
  FIELD(std::optional<std::int64_t>, durationMinutes);
  FIELD(bool, canStart, false);
  FIELD(bool, isOverSchedule, false);
  FIELD(std::optional<std::string>, meetingLink);
  FIELD(std::optional<std::string>, meetingUrl);
  FIELD(std::optional<std::string>, hostUrl);
  FIELD(std::optional<std::string>, waitingRoomUrl);
  FIELD(std::vector<ParticipantResponse>, participants);

  /// Planned, and its time is over without it having begun.
  bool isExpired(Time now = std::chrono::system_clock::now()) const;
  bool isPast(Time now = std::chrono::system_clock::now()) const;  ///< ended, cancelled or expired
  /// Whether lists show it among the past meetings, as they do with one that is running.
  bool isPastForListing(Time now = std::chrono::system_clock::now()) const;
  /// The start that lists show and sort by: of the running session, or else the next planned one.
  Time listingStart() const;
  /// The end that lists show; none where there is no planned one.
  std::optional<Time> effectiveEnd() const;
  std::int64_t scheduledDuration() const;  ///< in minutes

  /// Whether it belongs to a series, be it one room or separate meetings.
  bool isRecurring() const { return isRecurringRoom || !recurrenceGroupId.value_or("").empty(); }
  bool isHost(std::optional<std::int64_t> userId) const { return userId == hostUserId; }
  std::string hostFullName() const;
  /// The id for links, invitations and joining: that of the series, if there is one.
  const std::string& publicJoinId() const;
  /// Tells the rows of a list apart, where a meeting stands beside its past sessions.
  std::string rowKey() const;
};

}  // namespace app
