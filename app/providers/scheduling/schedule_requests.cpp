// What a filled-in schedule form becomes for the service.
#include <algorithm>

#include "core/utils/date_time_utils.h"
#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "providers/plan_limits_provider.h"
#include "providers/scheduling/schedule_form.h"

namespace app {
namespace {

using namespace std::chrono;

/// Pasted titles may have several lines; lists and mails have room for one.
std::string inOneLine(std::string text) {
  // Compared as unsigned char because the bytes of a non-ASCII UTF-8 letter are 128 and above: as
  // a signed char they would be negative, count as less than a space and be blanked out. "Plan\nB"
  // becomes "Plan B".
  std::ranges::replace_if(text, [](unsigned char letter) { return letter < ' '; }, ' ');
  return trimmed(text);
}

/// What both requests have in common.
template <class Request>
Request commonOf(const ScheduleForm& form, const PlanLimits& plan) {
  Request request;
  request.title = inOneLine(form.title);
  const auto& before = form.meeting;
  const auto passcode = plainDigits(trimmed(form.passcode));
  // Nobody takes away a passcode that the form couldn't show.
  const bool isHidden = before && before->isPasswordProtected && !before->meetingPassword;
  // An empty passcode field turns protection off, except for a meeting whose passcode is hidden:
  // that one stays protected, and no passcode is sent for it.
  request.isPasswordProtected = !passcode.empty() || isHidden;
  if (!passcode.empty()) request.meetingPassword = passcode;

  // An hour that comes twice, when clocks are put back, can't be told by the clock alone.
  const bool isMoved = !before || form.start != form.zone.toWall(before->scheduledStartTime);
  // A planned meeting whose clock time is unchanged keeps its stored instant. If it stands at the
  // second 02:30 of the night when clocks go back, a new title alone must not move it to the
  // first.
  const auto start = isMoved ? form.startTime() : before->scheduledStartTime;
  request.scheduledStartTime = start;
  request.scheduledEndTime = start + form.length;
  // The offset holds at the start, not today: a July meeting planned in January gets the summer
  // offset.
  request.hostTzOffsetMinutes = form.zone.offsetAt(start).count();
  if (!form.zone.name.empty()) request.hostTimeZone = form.zone.name;

  request.waitingRoomEnabled = form.waitingRoom;
  request.dialInEnabled = form.dialIn;
  request.ringAtStart = form.ringAtStart;
  request.autoRecord = form.autoRecord;
  // Where the plan has only one place for recordings, there is no choice.
  const bool cloud = plan.allows("feature.cloud_recording"), local = plan.allows("feature.local_recording");
  // Equal flags mean both places or neither, and then the form's choice goes through; with just
  // one allowed, that one overrides the form.
  request.recordingLocation = cloud == local ? form.recordingLocation : cloud ? "CLOUD" : "LOCAL";
  request.participantAudioOn = form.participantAudioOn;
  request.hostVideoOn = form.hostVideoOn;
  request.participantVideoOn = form.participantVideoOn;
  request.participantScreenShareOn = form.participantScreenShareOn;
  return request;
}

// Units other than week and month become "DAY", noFixedTime too, so createRequest returns before
// it gets here with that one.
template <class Request>
void addRecurrence(Request& request, const Recurrence& recurrence) {
  const char* unit = recurrence.unit == RepeatUnit::week    ? "WEEK"
                     : recurrence.unit == RepeatUnit::month ? "MONTH"
                                                            : "DAY";
  request.recurrenceUnit = unit;
  request.recurrenceInterval = recurrence.interval;
  if (recurrence.end == RepeatEnd::byDate) request.recurrenceEndDate = isoDay(recurrence.endDate);
  if (recurrence.end == RepeatEnd::afterOccurrences) request.recurrenceOccurrences = recurrence.occurrences;
  if (recurrence.unit != RepeatUnit::week) return;
  // Set even if no day is chosen, so a weekly meeting has a list, if an empty one; for other units
  // the field is left alone.
  request.recurrenceDaysOfWeek.emplace();
  for (const auto day : recurrence.days) request.recurrenceDaysOfWeek->push_back(weekdayName(day));
}

}  // namespace

MeetingCreateRequest createRequest(const ScheduleForm& form, const PlanLimits& plan) {
  auto request = commonOf<MeetingCreateRequest>(form, plan);
  request.maxParticipants = placesFor(1000, plan);
  if (const auto agenda = trimmed(form.agenda); !agenda.empty()) request.description = agenda;
  const Recurrence& recurrence = form.recurrence;
  request.recurringRoom = recurrence.on;
  request.noFixedTime = recurrence.on && recurrence.unit == RepeatUnit::noFixedTime;
  // A room without a fixed time is still marked as recurring, but carries no unit, interval or
  // end.
  if (!recurrence.on || request.noFixedTime) return request;
  addRecurrence(request, recurrence);
  if (recurrence.unit != RepeatUnit::month) return request;
  const MonthlyPattern& monthly = recurrence.monthly;
  request.recurrenceMonthlyMode = monthly.byWeekday ? "NTH_WEEKDAY" : "DAY_OF_MONTH";
  // Only the fields of the chosen mode are filled: the third Tuesday sends 3 and the weekday's
  // name, the 15th just the day of the month.
  if (monthly.byWeekday) {
    request.recurrenceNth = monthly.nth;
    request.recurrenceNthWeekday = weekdayName(monthly.nthDay);
  } else {
    request.recurrenceDayOfMonth = monthly.dayOfMonth;
  }
  return request;
}

MeetingUpdateRequest updateRequest(const ScheduleForm& form, const PlanLimits& plan) {
  auto request = commonOf<MeetingUpdateRequest>(form, plan);
  // Starts from the places the meeting already has, not from the 1000 of a new one.
  if (form.meeting) request.maxParticipants = placesKept(form.meeting->maxParticipants, plan);
  request.description = trimmed(form.agenda);  // also an empty one: what is missing stays
  request.chatPermission = form.chatPermission;
  if (!form.meeting || !form.canRepeat()) return request;
  // Indexed by the value of RepeatEnd, so the words must stand in the order of that enum and cover
  // all of it.
  constexpr const char* kEnds[] = {"NONE", "BY_DATE", "AFTER_OCCURRENCES"};
  // Sent also for "NONE", since addRecurrence then sets neither a date nor a count and the request
  // would not mention the end at all.
  request.recurrenceEndRule = kEnds[static_cast<int>(form.recurrence.end)];
  addRecurrence(request, form.recurrence);
  return request;
}

}  // namespace app
