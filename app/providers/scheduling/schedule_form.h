// What a host enters to plan a meeting or to change one, and the rules for it. ScheduleNotifier holds it while the form
// is open.
#pragma once

#include "data/models/meeting_requests.h"
#include "data/models/plan_models.h"
#include "data/models/user_settings.h"
#include "l10n/time_zones.h"
#include "providers/scheduling/invitees.h"
#include "providers/scheduling/recurrence.h"

namespace app {

struct ScheduleForm;

/// What the user has set in the form, even if back to what it was.
struct ScheduleChoices {
  bool time = false;  ///< the start or its zone: somebody who chose one has seen the other beside it
  bool length = false;
  bool passcode = false;
  bool waitingRoom = false;
  bool autoRecord = false;
  bool recordingLocation = false;

  void note(const ScheduleForm& before, const ScheduleForm& after);
};

struct ScheduleForm {
  std::optional<MeetingModel> meeting;  ///< the one that is changed; none for a new one

  std::string title;
  std::string agenda;
  std::string passcode;
  std::string suggestedPasscode;  ///< the one that was filled in for the user

  // A meeting is planned by the clock of its zone, so that a series keeps its hour when clocks change.
  WallTime start{};
  std::chrono::minutes length{30};
  TimeZone zone;
  std::string namedZone;  ///< the user can return to it from a plain offset

  Recurrence recurrence;
  Invitees invitees;

  bool waitingRoom = false;
  bool dialIn = false;
  bool autoRecord = false;
  std::string recordingLocation = "CLOUD";  ///< or "LOCAL"
  bool ringAtStart = false;
  bool participantAudioOn = true;
  bool hostVideoOn = true;
  bool participantVideoOn = true;
  bool participantScreenShareOn = true;
  std::string chatPermission = "EVERYONE";  ///< "NO_ONE" is off; a planned meeting may have "GROUP_ONLY", "HOSTS_ONLY"

  /// A new meeting at the next full hour, by the clock of the zone.
  static ScheduleForm beginning(const TimeZone& zone, TimeZone::Time now);
  static ScheduleForm of(const MeetingModel& meeting);

  /// Takes over the planned meeting as it is `now`, except for what the user has changed since the form was `opened`.
  void takeOver(const ScheduleForm& now, const ScheduleForm& opened);

  /// Takes over the user's preferences for a new meeting, except for what they have `chosen` already.
  void prefer(const UserSettings& settings, const PlanLimits& plan, const ScheduleChoices& chosen, TimeZone::Time now);

  /// At the next full hour by the clock of the zone.
  void startNext(const TimeZone& zone, TimeZone::Time now);

  std::chrono::year_month_day startDay() const;
  /// Both keep the length. A time that the clock leaves out becomes the next one.
  void setStartDay(std::chrono::year_month_day day);
  void setStartTime(std::chrono::minutes sinceMidnight);
  /// At least five minutes, at most longestMeeting().
  void setLength(std::chrono::minutes wanted, const PlanLimits& plan);
  /// The start keeps its hour.
  void setZone(const TimeZone& next);
  /// The rows of the picker: the named zone, then plain offsets. timeZoneLabel(row, startTime()) writes them.
  std::vector<TimeZone> zoneChoices() const;

  TimeZone::Time startTime() const { return zone.toTime(start); }
  /// Whether the meeting has a recurrence to choose or change: every new one, and a planned series.
  bool canRepeat() const;
  /// The service doesn't change the day of a monthly series, nor does it turn a series into a room without fixed times.
  std::vector<RepeatUnit> repeatUnits() const;
  bool canChooseMonthlyPattern() const { return !meeting; }
  /// Whether closing the form would lose what was entered since it was `opened`.
  bool isDirty(const ScheduleForm& opened) const;

  bool operator==(const ScheduleForm&) const = default;
};

/// Why a form can't be sent, each empty if it can.
struct ScheduleFaults {
  std::string title;     ///< under its field
  std::string passcode;  ///< under its field
  std::string invitees;  ///< under theirs
  std::string other;     ///< what has no place of its own

  bool any() const { return !title.empty() || !passcode.empty() || !invitees.empty() || !other.empty(); }
  bool operator==(const ScheduleFaults&) const = default;
};
ScheduleFaults faultsOf(const ScheduleForm& form);

/// As the plan allows; twelve hours if it sets no limit.
std::chrono::minutes longestMeeting(const PlanLimits& plan);

/// "45 minutes", "2 hours", "1h 30m".
std::string lengthInWords(std::chrono::minutes length);
/// "45 min", "2h", "1h 30m".
std::string shortLengthText(std::chrono::minutes length);

// What is sent.
MeetingCreateRequest createRequest(const ScheduleForm& form, const PlanLimits& plan);
/// Also for a new meeting, once it is planned: some options can only be set later.
MeetingUpdateRequest updateRequest(const ScheduleForm& form, const PlanLimits& plan);

}  // namespace app
