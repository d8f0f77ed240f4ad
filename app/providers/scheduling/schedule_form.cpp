/*
 * Builds the schedule form, keeps its values consistent as they change, and checks them before
 * they are sent. A new form comes from beginning() and may later get the user's preferences
 * through prefer(); a form for a planned meeting comes from of() and is brought up to date by
 * takeOver(). The start is held as wall time and means a moment only together with the zone, so
 * the two are set and taken over together. Changes of the first day go on to the recurrence.
 */
#include "providers/scheduling/schedule_form.h"

#include <fmt/format.h>
#include <glib.h>

#include <algorithm>
#include <random>

#include "core/utils/text.h"
#include "l10n/texts.h"

namespace app {
namespace {

using namespace std::chrono;

// Even at a full hour the next one is taken: both 10:00 and 10:59 give 11:00. The way through
// toTime() and back replaces an hour that the clock of the zone leaves out.
WallTime nextFullHour(const TimeZone& zone, TimeZone::Time now) {
  return zone.toWall(zone.toTime(floor<hours>(zone.toWall(now)) + 1h));
}

/// Where the host planned the meeting. The service keeps the name of the zone also when the host has gone over to a
/// plain offset.
TimeZone zoneOf(const MeetingModel& meeting) {
  if (!meeting.hostTzOffsetMinutes) return TimeZone::ofDevice();
  const minutes offset(*meeting.hostTzOffsetMinutes);
  const TimeZone named{meeting.hostTimeZone.value_or("")};
  // The name counts only if the zone is known and has the stored offset; otherwise the offset is
  // used without a name.
  const bool isNamed = TimeZone::isKnown(named.name) && named.everHas(offset, meeting.scheduledStartTime);
  return isNamed ? named : TimeZone{.offset = offset};
}

// Case doesn't matter, and whatever isn't "LOCAL" becomes "CLOUD", so the form holds one of these
// two.
std::string recordingLocationIn(const std::string& text) {
  return g_ascii_strcasecmp(text.c_str(), "LOCAL") == 0 ? "LOCAL" : "CLOUD";
}

std::string sixDigits() {
  std::random_device source;  // the system's own, which nobody can foresee
  std::uniform_int_distribution digit('0', '9');
  // Text rather than a number keeps zeros at the front, as in "004217".
  std::string digits;
  while (digits.size() < 6) digits += static_cast<char>(digit(source));
  return digits;
}

// Counts characters, not bytes: "é" is one, though UTF-8 takes two bytes for it.
glong lengthOf(const std::string& text) { return g_utf8_strlen(text.c_str(), -1); }

}  // namespace

ScheduleForm ScheduleForm::beginning(const TimeZone& zone, TimeZone::Time now) {
  ScheduleForm form{.start = nextFullHour(zone, now), .zone = zone, .namedZone = zone.name};
  // Needs the finished start, so it can't be part of the initializer above.
  form.recurrence = Recurrence::startingOn(form.startDay());
  return form;
}

ScheduleForm ScheduleForm::of(const MeetingModel& meeting) {
  const TimeZone zone = zoneOf(meeting);
  ScheduleForm form{
      .meeting = meeting,
      .title = meeting.title,
      .agenda = meeting.description.value_or(""),
      .passcode = meeting.meetingPassword.value_or(""),
      .start = zone.toWall(meeting.scheduledStartTime),
      .length = floor<minutes>(meeting.scheduledEndTime - meeting.scheduledStartTime),
      .zone = zone,
      .namedZone = zone.name.empty() ? TimeZone::ofDevice().name : zone.name,
      .waitingRoom = meeting.waitingRoomEnabled,
      .dialIn = meeting.dialInEnabled,
      .autoRecord = meeting.autoRecord,
      .recordingLocation = recordingLocationIn(meeting.recordingLocation),
      .ringAtStart = meeting.ringAtStart,
      .participantAudioOn = meeting.participantAudioOn,
      .hostVideoOn = meeting.hostVideoOn,
      .participantVideoOn = meeting.participantVideoOn,
      .participantScreenShareOn = meeting.participantScreenShareOn,
      .chatPermission = meeting.chatPermission,
  };
  // canRepeat() reads the meeting in the form, which must therefore be set before.
  form.recurrence =
      form.canRepeat() ? Recurrence::of(meeting, form.startDay()) : Recurrence::startingOn(form.startDay());
  return form;
}

// Compares three versions: this form, the one that was opened, and the one of now. If the title
// was "A" and the user made it "B", a new "C" is ignored; an untouched agenda is replaced.
// Invitees aren't merged here, but by ScheduleNotifier::takeDetails().
void ScheduleForm::takeOver(const ScheduleForm& now, const ScheduleForm& opened) {
  meeting = now.meeting;
  const auto take = [&](auto... parts) {
    // Parts that are passed together are replaced together or not at all.
    const bool isUnchanged = (... && (this->*parts == opened.*parts));
    if (isUnchanged) (..., (this->*parts = now.*parts));
  };
  // These depend on each other: a new zone under a start that the user chose would make it another
  // moment. One change among the four keeps them all.
  take(&ScheduleForm::start, &ScheduleForm::zone, &ScheduleForm::namedZone, &ScheduleForm::recurrence);
  for (const auto text : {&ScheduleForm::title, &ScheduleForm::agenda, &ScheduleForm::passcode,
                          &ScheduleForm::recordingLocation, &ScheduleForm::chatPermission})
    take(text);
  take(&ScheduleForm::length);
  for (const auto option : {&ScheduleForm::waitingRoom, &ScheduleForm::dialIn, &ScheduleForm::autoRecord,
                            &ScheduleForm::ringAtStart, &ScheduleForm::participantAudioOn, &ScheduleForm::hostVideoOn,
                            &ScheduleForm::participantVideoOn, &ScheduleForm::participantScreenShareOn})
    take(option);
}

void ScheduleChoices::note(const ScheduleForm& before, const ScheduleForm& after) {
  // A flag that is set stays set, as |= never clears it, even when a later change restores the old
  // value.
  time |= before.start != after.start || before.zone != after.zone;
  length |= before.length != after.length;
  passcode |= before.passcode != after.passcode;
  waitingRoom |= before.waitingRoom != after.waitingRoom;
  autoRecord |= before.autoRecord != after.autoRecord;
  recordingLocation |= before.recordingLocation != after.recordingLocation;
}

void ScheduleForm::prefer(const UserSettings& settings, const PlanLimits& plan, const ScheduleChoices& chosen,
                          TimeZone::Time now) {
  const TimeZone preferred{settings.timeZone.value_or("")};
  // An unknown or empty zone leaves the start and the zone of the form as they are.
  if (!chosen.time && TimeZone::isKnown(preferred.name)) startNext(preferred, now);
  if (!chosen.length) setLength(minutes(settings.defaultMeetingDurationMinutes), plan);
  // If the plan has no waiting rooms, the form has no switch for them, and nobody could turn them off again.
  if (!chosen.waitingRoom) waitingRoom = settings.defaultWaitingRoom && plan.allows("feature.waiting_room");
  if (!chosen.autoRecord) autoRecord = settings.autoRecord;
  if (!chosen.recordingLocation) recordingLocation = recordingLocationIn(settings.recordingLocation);
  // Noting the suggestion beside the passcode lets isDirty() tell it from one that the user
  // entered.
  if (!chosen.passcode && settings.defaultRequirePasscode) passcode = suggestedPasscode = sixDigits();
}

void ScheduleForm::startNext(const TimeZone& next, TimeZone::Time now) {
  // Must be read before the start changes, as moveStart() compares the old day with the new one.
  const auto before = startDay();
  start = nextFullHour(next, now);
  zone = next;
  namedZone = next.name;
  recurrence.moveStart(before, startDay());
}

year_month_day ScheduleForm::startDay() const { return year_month_day(floor<days>(start)); }

void ScheduleForm::setStartDay(year_month_day day) {
  const auto before = startDay();
  // Takes the time of day from the old start, puts it on the new day and lets the zone correct it
  // if that day's clock skips it.
  start = zone.toWall(zone.toTime(local_days(day) + floor<minutes>(start - floor<days>(start))));
  recurrence.moveStart(before, day);
  // What the service doesn't change stays as it has it.
  if (meeting && canRepeat()) recurrence.monthly = Recurrence::of(*meeting, day).monthly;
}

void ScheduleForm::setStartTime(minutes sinceMidnight) {
  start = zone.toWall(zone.toTime(floor<days>(start) + sinceMidnight));
}

void ScheduleForm::setLength(minutes wanted, const PlanLimits& plan) {
  // The upper limit is applied last and so wins: under a plan that allows 3 minutes, the result is
  // 3 and not 5.
  length = std::min(std::max(wanted, minutes(5)), longestMeeting(plan));
}

void ScheduleForm::setZone(const TimeZone& next) {
  zone = next;
  // A plain offset has no name, so the last named zone is kept for zoneChoices().
  if (!next.name.empty()) namedZone = next.name;
  // The wall time stays, but is now read in the new zone, so the zone must be set first. The hour
  // changes only if the new clock skips it.
  start = zone.toWall(startTime());
}

std::vector<TimeZone> ScheduleForm::zoneChoices() const {
  std::vector<TimeZone> choices = timeZoneOffsets();
  if (!namedZone.empty()) choices.insert(choices.begin(), TimeZone{namedZone});
  return choices;
}

bool ScheduleForm::canRepeat() const { return !meeting || (meeting->isRecurringRoom && !meeting->noFixedTime); }

std::vector<RepeatUnit> ScheduleForm::repeatUnits() const {
  std::vector units = {RepeatUnit::day, RepeatUnit::week, RepeatUnit::month};
  if (!meeting) units.push_back(RepeatUnit::noFixedTime);
  return units;
}

bool ScheduleForm::isDirty(const ScheduleForm& opened) const {
  // This compares everything, invitees too. Whatever the service changes must therefore go into
  // `opened` as well, or it would look like the user's work.
  if (meeting) return *this != opened;
  const bool hasText = !trimmed(title + agenda + invitees.typed).empty();
  // For a new meeting the start, the length and the switches don't count as entered.
  return hasText || passcode != suggestedPasscode || !invitees.list.empty() || recurrence.on;
}

ScheduleFaults faultsOf(const ScheduleForm& form) {
  ScheduleFaults faults;
  const auto title = lengthOf(trimmed(form.title)), passcode = lengthOf(trimmed(form.passcode));
  // Lengths are taken without the spaces around the text. A title may have up to 255 characters; a
  // passcode may be empty, or have at least 4.
  if (title == 0) faults.title = texts.meeting_titleRequired;
  if (title > 255) faults.title = texts.meeting_titleTooLong;
  if (passcode > 0 && passcode < 4) faults.passcode = texts.meeting_passwordMinChars;
  faults.invitees = form.invitees.error;
  const auto& recurrence = form.recurrence;
  if (recurrence.on && recurrence.unit == RepeatUnit::week && recurrence.days.empty())
    faults.other = texts.meeting_selectAtLeastOneDay;
  // Replaces the fault about the weekdays if both apply, as there is room for one.
  if (lengthOf(form.agenda) > 5000) faults.other = texts.meeting_agendaTooLong;
  return faults;
}

minutes longestMeeting(const PlanLimits& plan) {
  // A missing limit and one of zero or less both count as none.
  const auto limit = plan.limit("meeting.duration.minutes.max").value_or(0);
  return limit > 0 ? minutes(limit) : minutes(720);
}

std::string lengthInWords(minutes length) {
  const auto hours = length.count() / 60, rest = length.count() % 60;
  if (hours == 0) return texts.meeting_durationMinutesFmt(rest);
  // 90 minutes are 1 hour and a rest of 30, so "1h 30m"; 120 leave no rest and take the wording
  // for hours.
  return rest == 0 ? texts.meeting_durationHoursFmt(hours) : fmt::format("{}h {}m", hours, rest);
}

std::string shortLengthText(minutes length) {
  const auto hours = length.count() / 60, rest = length.count() % 60;
  if (hours == 0) return texts.home_minutesShort(rest);
  return rest == 0 ? fmt::format("{}h", hours) : fmt::format("{}h {}m", hours, rest);
}

}  // namespace app
