/*
 * Checks the schedule form as plain data: how it begins, follows edits and preferences, reports
 * faults, and becomes a create or update request. No server takes part; planned() turns a create
 * request into the meeting a service would return, so that ScheduleForm::of and updateRequest can
 * be tested on a round trip. The current time is passed in as kNow, which keeps the results
 * independent of the day the tests run. Expected times are written either as wall time in the
 * form's zone or as UTC instants, and many dates are picked for their weekday or a clock change.
 */
#include "providers/scheduling/schedule_form.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using namespace std::chrono;

const TimeZone kBerlin{"Europe/Berlin"}, kDhaka{"Asia/Dhaka"};
constexpr sys_seconds kNow = sys_days(2027y / 3 / 16) + 22h + 40min;  // Tuesday, 23:40 in Berlin

// A clock reading without a zone, as the form keeps its start. Comparing it with a sys_days value
// needs the form's zone first.
WallTime wall(year_month_day day, minutes time) { return local_days(day) + time; }

// A form without faults, thanks to the title. In Berlin it starts on Wednesday, 17 March 2027 at
// 00:00, and many expected weekdays below rest on that.
ScheduleForm opened(const TimeZone& zone = kBerlin) {
  auto form = ScheduleForm::beginning(zone, kNow);
  form.title = "Planning";
  return form;
}

/// What the service makes of a new meeting.
MeetingModel planned(const ScheduleForm& form) {
  const auto request = createRequest(form, {});
  // Only what the requests and the tests below need is carried over. The password and its flag are
  // not, so a test about a protected meeting sets them on the result.
  MeetingModel meeting{.meetingUuid = "m",
                       .title = request.title,
                       .description = request.description,
                       .scheduledStartTime = request.scheduledStartTime,
                       .scheduledEndTime = request.scheduledEndTime,
                       .hostTzOffsetMinutes = request.hostTzOffsetMinutes,
                       .hostTimeZone = request.hostTimeZone,
                       .recurrenceUnit = request.recurrenceUnit,
                       .recurrenceInterval = request.recurrenceInterval,
                       .recurrenceEndDate = request.recurrenceEndDate,
                       .recurrenceOccurrences = request.recurrenceOccurrences,
                       .recurrenceMonthlyMode = request.recurrenceMonthlyMode,
                       .recurrenceDayOfMonth = request.recurrenceDayOfMonth,
                       .recurrenceNth = request.recurrenceNth,
                       .recurrenceNthWeekday = request.recurrenceNthWeekday,
                       .noFixedTime = request.noFixedTime,
                       .isRecurringRoom = request.recurringRoom};
  // The request holds a list of days, the meeting one text: FRIDAY and MONDAY become
  // "FRIDAY,MONDAY". Without days the loop does not run and the field stays unset, which is
  // different from an empty text.
  for (const auto& day : request.recurrenceDaysOfWeek.value_or(std::vector<std::string>()))
    meeting.recurrenceDaysOfWeek = (meeting.recurrenceDaysOfWeek ? *meeting.recurrenceDaysOfWeek + "," : "") + day;
  return meeting;
}

TEST(ScheduleForm, BeginsAtTheNextFullHourOfItsZone) {
  const auto form = opened();
  EXPECT_EQ(form.start, wall(2027y / 3 / 17, 0min));
  EXPECT_EQ(form.length, 30min);
  // The weekly pattern begins with the weekday of the start, counted in the form's zone: in UTC it
  // is still Tuesday.
  EXPECT_EQ(form.recurrence.days, std::vector{Wednesday});
  EXPECT_EQ(opened({"Asia/Kathmandu"}).start, wall(2027y / 3 / 17, 5h));  // where it is 04:25
}

TEST(ScheduleForm, MeansTheClockOfItsZoneOnThatDay) {
  auto form = opened(kDhaka);
  // Nothing has been chosen yet, so the new zone also brings a new start. In Dhaka it was 04:40
  // and the form began at 05:00; in Berlin the next full hour is midnight.
  form.prefer({.timeZone = "Europe/Berlin"}, {}, {}, kNow);
  EXPECT_EQ(form.start, wall(2027y / 3 / 17, 0min));
  form.setStartDay(2027y / 7 / 1);
  form.setStartTime(10h);
  const auto request = createRequest(form, {});
  // Berlin is two hours ahead of UTC in July, so 10:00 there is 08:00 UTC. The offset sent is that
  // of the meeting's day, 120, and not the 60 that holds at kNow.
  EXPECT_EQ(request.scheduledStartTime, sys_days(2027y / 7 / 1) + 8h);
  EXPECT_EQ(request.scheduledEndTime, sys_days(2027y / 7 / 1) + 8h + 30min);
  EXPECT_EQ(request.hostTzOffsetMinutes, 120);
  EXPECT_EQ(request.hostTimeZone, "Europe/Berlin");
  EXPECT_EQ(ScheduleForm::of(planned(form)).start, form.start);

  // In this night the clocks in Berlin go from 02:00 straight to 03:00. A time inside the gap
  // becomes the first one that exists after it.
  form.setStartDay(2027y / 3 / 28);
  form.setStartTime(2h + 30min);
  EXPECT_EQ(form.start, wall(2027y / 3 / 28, 3h));  // no clock shows 02:30

  // Changing the zone by hand keeps the clock reading and so moves the instant. A zone known only
  // by its offset has no name to send.
  form.setZone({.offset = 330min});
  EXPECT_EQ(form.start, wall(2027y / 3 / 28, 3h));
  EXPECT_EQ(createRequest(form, {}).hostTimeZone, std::nullopt);
  EXPECT_EQ(form.zoneChoices().front(), kBerlin);
}

// Name and offset must fit together for the name to be used. 60 is an offset that Berlin has in
// winter, so it is accepted even for a day in July; 330 is none of Berlin's, and "5" is no zone,
// so there the offset alone counts. Without an offset the device's zone is taken, even though a
// name is given.
TEST(ScheduleForm, OpensAPlannedMeetingWhereItsHostPlannedIt) {
  const struct {
    std::optional<std::int64_t> offset;
    const char* name;
    TimeZone zone;
  } cases[] = {
      {60, "Europe/Berlin", kBerlin},  // told for a winter's day
      {330, "Europe/Berlin", {.offset = 330min}},
      {345, "5", {.offset = 345min}},
      {{}, "Europe/Berlin", TimeZone::ofDevice()},
  };
  for (const auto& [offset, name, zone] : cases) {
    const MeetingModel meeting{.scheduledStartTime = sys_days(2027y / 7 / 1) + 8h,
                               .scheduledEndTime = sys_days(2027y / 7 / 1) + 9h,
                               .hostTzOffsetMinutes = offset,
                               .hostTimeZone = name};
    EXPECT_EQ(ScheduleForm::of(meeting).zone, zone) << name << offset.value_or(0);
  }
}

TEST(ScheduleForm, SavedUnchangedStaysEvenInAnHourThatComesTwice) {
  auto form = opened();
  auto meeting = planned(form);
  // On this day 02:30 comes at 00:30 UTC and again at 01:30 UTC. The wall time alone can't tell
  // them apart, so an unchanged form has to send the meeting's own instants.
  meeting.scheduledStartTime = sys_days(2027y / 10 / 31) + 1h + 30min;  // the second 02:30
  meeting.scheduledEndTime = meeting.scheduledStartTime + 1h;
  form = ScheduleForm::of(meeting);
  EXPECT_EQ(updateRequest(form, {}).scheduledStartTime, meeting.scheduledStartTime);
  EXPECT_EQ(updateRequest(form, {}).scheduledEndTime, meeting.scheduledEndTime);
  form.setStartTime(2h + 45min);
  // A newly set time has no earlier instant to keep and means the first pass: 02:45 in summer time
  // is 00:45 UTC.
  EXPECT_EQ(updateRequest(form, {}).scheduledStartTime, sys_days(2027y / 10 / 31) + 45min);
}

TEST(ScheduleForm, TakesPreferencesOnlyWhereNothingWasChanged) {
  const UserSettings settings{.timeZone = "Europe/Berlin",
                              .defaultMeetingDurationMinutes = 45,
                              .defaultRequirePasscode = true,
                              .defaultWaitingRoom = true,
                              .autoRecord = true,
                              .recordingLocation = "LOCAL"};
  const auto before = opened(kDhaka);
  auto form = before;
  form.prefer(settings, {}, {}, kNow);
  EXPECT_EQ(form.length, 45min);
  EXPECT_EQ(form.zone, kBerlin);
  EXPECT_TRUE(form.waitingRoom && form.autoRecord);
  EXPECT_EQ(form.recordingLocation, "LOCAL");
  // The preference only says that a passcode is required, so the form makes up six digits itself.
  EXPECT_EQ(form.passcode.size(), 6u);
  EXPECT_EQ(form.passcode.find_first_not_of("0123456789"), std::string::npos);
  form.title = "";
  // Values that came from the preferences are no changes by the user, and neither is an emptied
  // title. Otherwise closing an untouched form would look like losing work.
  EXPECT_FALSE(form.isDirty(before));
  // Picks a digit that surely differs from the generated one, whatever that was.
  form.passcode[0] = form.passcode[0] == '1' ? '2' : '1';
  EXPECT_TRUE(form.isDirty(before));

  form = before;
  form.setStartTime(10h);
  form.setLength(90min, {});
  form.passcode = "secret";
  ScheduleChoices chosen;
  // Compares two states of the form and remembers which fields the user has changed: here start,
  // length and passcode. prefer leaves these alone and fills in the others.
  chosen.note(before, form);
  form.prefer(settings, {}, chosen, kNow);
  EXPECT_EQ(form.start, wall(2027y / 3 / 17, 10h));
  // The chosen 10:00 was meant in Dhaka. Taking over the preferred zone would move the meeting by
  // hours, so a chosen start holds the zone, too.
  EXPECT_EQ(form.zone, kDhaka);
  EXPECT_EQ(form.length, 90min);
  EXPECT_EQ(form.passcode, "secret");
  EXPECT_TRUE(form.waitingRoom);

  form = before;
  form.waitingRoom = true;
  chosen.note(before, form);
  // The switch is back where it began, so comparing only the first and last state would miss it.
  // Noting both steps keeps it as a choice, and the preference for a waiting room no longer
  // applies.
  chosen.note(form, before);  // on, and off again
  form = before;
  form.prefer(settings, {}, chosen, kNow);
  EXPECT_FALSE(form.waitingRoom);
  EXPECT_TRUE(form.autoRecord);

  form = before;
  // A feature that the plan sets to NONE stays off, even if the preferences ask for it.
  form.prefer(settings, {.features = {{"feature.waiting_room", "NONE"}}}, {}, kNow);
  EXPECT_FALSE(form.waitingRoom);
}

TEST(ScheduleForm, KeepsItsLengthWithinThePlan) {
  auto form = opened();
  form.setStartTime(23h);
  form.setLength(90min, {});
  // From 23:00 the meeting runs until 00:30 on the 28th, before the clocks move at 02:00. The end
  // must follow the new day and keep the 90 minutes.
  form.setStartDay(2027y / 3 / 27);  // clocks change in the night after
  EXPECT_EQ(form.length, 90min);
  const auto request = createRequest(form, {});
  EXPECT_EQ(request.scheduledEndTime - request.scheduledStartTime, 90min);

  // Lengths are brought into range instead of being refused: 0 becomes 5 minutes, 12 h 59 min
  // becomes 12 hours, and the plan cuts 1 h 45 min to its 90 minutes.
  const PlanLimits plan{.limits = {{"meeting.duration.minutes.max", {90}}}};
  const struct {
    minutes wanted;
    PlanLimits plan;
    minutes length;
    const char *text, *shortText;
  } cases[] = {
      {0min, {}, 5min, "5 minutes", "5 min"},
      {12h + 59min, {}, 12h, "12 hours", "12h"},
      {1h + 45min, plan, 90min, "1h 30m", "1h 30m"},
      {1min, plan, 5min, "5 minutes", "5 min"},
      {60min, {}, 60min, "1 hour", "1h"},
  };
  for (const auto& [wanted, limits, length, text, shortText] : cases) {
    form.setLength(wanted, limits);
    EXPECT_EQ(form.length, length);
    EXPECT_EQ(lengthInWords(form.length), text);
    EXPECT_EQ(shortLengthText(form.length), shortText);
  }
}

TEST(ScheduleForm, SaysWhatIsWrong) {
  // Opens a fresh form for each change, so that a reported fault can only come from that one
  // change.
  const auto faults = [](auto change) {
    auto form = opened();
    change(form);
    return faultsOf(form);
  };
  using Form = ScheduleForm;
  EXPECT_FALSE(faults([](Form&) {}).any());
  EXPECT_EQ(faults([](Form& form) { form.title = "  "; }).title, "Please enter a meeting title");
  // 256 characters with the leading space, but the title is measured without it: 255 are still
  // allowed.
  EXPECT_EQ(faults([](Form& form) { form.title = " " + std::string(255, 'x'); }).title, "");
  EXPECT_EQ(faults([](Form& form) { form.title = std::string(256, 'x'); }).title,
            "Title must not exceed 255 characters");
  EXPECT_EQ(faults([](Form& form) { form.passcode = "123"; }).passcode, "Min 4 characters");
  // Blanks count as no passcode at all, whereas "123" is one that is too short.
  EXPECT_FALSE(faults([](Form& form) { form.passcode = "  "; }).any());
  // Unlike the title, the agenda is measured with its blanks.
  EXPECT_EQ(faults([](Form& form) { form.agenda = std::string(5001, ' '); }).other,
            "Agenda must not exceed 5000 characters");
  EXPECT_EQ(faults([](Form& form) {
              form.recurrence.on = true;
              form.recurrence.unit = RepeatUnit::week;
              // Wednesday is already set because the form starts on one, so toggling it leaves no
              // day.
              form.recurrence.toggleDay(Wednesday);
            }).other,
            "Select at least one day of the week");
}

TEST(Recurrence, FollowsTheStart) {
  auto form = opened();  // a Wednesday
  form.recurrence.end = RepeatEnd::byDate;
  form.setStartDay(2027y / 4 / 30);
  EXPECT_EQ(form.recurrence.days, std::vector{Friday});
  // 30 April 2027 is the fifth and last Friday of its month. The pattern says -1, for the last,
  // which also exists in months with only four.
  EXPECT_EQ(form.recurrence.monthly, (MonthlyPattern{.dayOfMonth = 30, .nth = -1, .nthDay = Friday}));
  EXPECT_EQ(form.recurrence.endDate, 2027y / 5 / 7);  // it would have ended before it began
  form.recurrence.toggleDay(Monday);
  form.setStartDay(2027y / 4 / 22);
  // Toggling Monday made the days the user's own choice, so they no longer follow the start. The
  // monthly pattern still does: 22 April is the fourth Thursday, and another follows on the 29th,
  // so it is 4 and not -1.
  EXPECT_EQ(form.recurrence.days, (std::vector{Friday, Monday}));
  EXPECT_EQ(form.recurrence.monthly.nth, 4);
  // The end date moves only when the start passes it; 7 May is still after 22 April.
  EXPECT_EQ(form.recurrence.endDate, 2027y / 5 / 7);
}

TEST(Recurrence, IsSentAsChosen) {
  auto form = opened();
  Recurrence& chosen = form.recurrence;
  EXPECT_EQ(createRequest(form, {}).recurrenceUnit, std::nullopt);
  chosen.on = true;
  chosen.unit = RepeatUnit::week;
  chosen.days = {Friday, Monday};
  chosen.end = RepeatEnd::byDate;
  chosen.endDate = 2027y / 4 / 2;
  auto request = createRequest(form, {});
  EXPECT_EQ(request.recurrenceUnit, "WEEK");
  // The days go out in the order in which they were chosen, not in that of the week.
  EXPECT_EQ(request.recurrenceDaysOfWeek, (std::vector<std::string>{"FRIDAY", "MONDAY"}));
  EXPECT_EQ(request.recurrenceEndDate, "2027-04-02");
  // Only the kind of end that is selected is sent; a number of occurrences kept in the form stays
  // there.
  EXPECT_EQ(request.recurrenceOccurrences, std::nullopt);
  EXPECT_TRUE(request.recurringRoom);

  chosen.unit = RepeatUnit::month;
  chosen.monthly = {.byWeekday = true, .nth = -1, .nthDay = Friday};
  request = createRequest(form, {});
  EXPECT_EQ(request.recurrenceMonthlyMode, "NTH_WEEKDAY");
  EXPECT_EQ(request.recurrenceNth, -1);
  EXPECT_EQ(request.recurrenceNthWeekday, "FRIDAY");
  // The days chosen for the weekly pattern are still in the form but don't belong to a monthly
  // one.
  EXPECT_EQ(request.recurrenceDaysOfWeek, std::nullopt);

  chosen.unit = RepeatUnit::noFixedTime;
  request = createRequest(form, {});
  // A meeting without a fixed time is a recurring room, but has no unit: two flags tell it.
  EXPECT_TRUE(request.noFixedTime && request.recurringRoom);
  EXPECT_EQ(request.recurrenceUnit, std::nullopt);
}

TEST(Recurrence, OfAPlannedSeriesStaysWhatItIs) {
  auto form = opened();
  form.recurrence.on = true;
  // Goes through the nine combinations of unit and end. Opening the planned series and saving it
  // must send the same pattern as creating it did.
  for (const auto unit : {RepeatUnit::day, RepeatUnit::week, RepeatUnit::month})
    for (const auto end : {RepeatEnd::never, RepeatEnd::byDate, RepeatEnd::afterOccurrences}) {
      form.recurrence.unit = unit;
      form.recurrence.end = end;
      const auto create = createRequest(form, {});
      const auto update = updateRequest(ScheduleForm::of(planned(form)), {});
      EXPECT_EQ(update.recurrenceUnit, create.recurrenceUnit);
      EXPECT_EQ(update.recurrenceDaysOfWeek, create.recurrenceDaysOfWeek);
      EXPECT_EQ(update.recurrenceEndDate, create.recurrenceEndDate);
      EXPECT_EQ(update.recurrenceOccurrences, create.recurrenceOccurrences);
    }

  // What the service doesn't tell is as the start suggests, not as today does.
  auto meeting = planned(form);
  // The loops leave the form at a monthly series that ends after some occurrences. An unreadable
  // day is dropped, and the weekday of the start, Wednesday, takes its place.
  meeting.recurrenceDaysOfWeek = "SOMEDAY";
  meeting.recurrenceDayOfMonth = 5;
  auto series = ScheduleForm::of(meeting);
  EXPECT_EQ(series.recurrence.days, std::vector{Wednesday});
  series.setStartDay(2027y / 4 / 23);
  EXPECT_EQ(series.recurrence.monthly.dayOfMonth, 5);  // the service keeps it
  EXPECT_EQ(series.repeatUnits().size(), 3u);

  meeting.noFixedTime = true;
  // The flag outweighs the monthly unit that the meeting still carries.
  EXPECT_EQ(updateRequest(ScheduleForm::of(meeting), {}).recurrenceUnit, std::nullopt);
}

TEST(ScheduleRequests, AskForWhatThePlanAllows) {
  auto form = opened();
  EXPECT_EQ(createRequest(form, {}).maxParticipants, 1000);
  // Without a limit the request asks for 1000 places; a plan with fewer brings it down to its own
  // number.
  EXPECT_EQ(createRequest(form, {.limits = {{"meeting.participants.max", {100}}}}).maxParticipants, 100);
  EXPECT_EQ(createRequest(form, {}).recordingLocation, "CLOUD");
  // Without cloud recording in the plan the recording has to go to the device.
  EXPECT_EQ(createRequest(form, {.features = {{"feature.cloud_recording", "NONE"}}}).recordingLocation, "LOCAL");
}

TEST(ScheduleRequests, HaveAPastedTitleInOneLine) {
  auto form = opened();
  // The line break between words becomes a space, and the one at the end disappears.
  form.title = "Budget\ntalk\r\n";
  EXPECT_EQ(createRequest(form, {}).title, "Budget talk");
}

TEST(ScheduleRequests, HaveAPasscodeThatAnyKeyboardCanWrite) {
  auto form = opened();
  // Digits of another script are sent as their ASCII counterparts, digit by digit, so participants
  // can type them anywhere.
  form.passcode = "২৪৬৮১০";
  EXPECT_EQ(createRequest(form, {}).meetingPassword, "246810");
}

TEST(ScheduleRequests, EmptyWhatWasEmptied) {
  auto form = opened();
  form.agenda = "Figures";
  form.passcode = "246810";
  EXPECT_EQ(createRequest(form, {}).meetingPassword, "246810");
  form = ScheduleForm::of(planned(form));
  // Blanks count as emptied. The agenda is then sent as an empty text, and the meeting goes out
  // without password and protection.
  form.agenda = form.passcode = " ";
  const auto request = updateRequest(form, {});
  EXPECT_EQ(request.description, "");
  EXPECT_FALSE(request.isPasswordProtected || request.meetingPassword);

  auto meeting = planned(opened());
  meeting.isPasswordProtected = true;  // by what, the service didn't say
  // The passcode field is empty here because the password is unknown, not because the user cleared
  // it. Saving must not open such a meeting to everybody.
  EXPECT_TRUE(updateRequest(ScheduleForm::of(meeting), {}).isPasswordProtected);
}

}  // namespace
}  // namespace app
