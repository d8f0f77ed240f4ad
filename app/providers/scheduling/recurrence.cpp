/*
 * Translates between the recurrence of a meeting as the service tells it and the choices in the
 * form. Recurrence::startingOn() derives a full set of defaults from the first day;
 * Recurrence::of() starts from these and replaces what the meeting tells. When the first day
 * changes, moveStart() adapts the parts that depend on it. The remaining functions give the words
 * for the choices.
 */
#include "providers/scheduling/recurrence.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <sstream>

#include "core/utils/text.h"
#include "l10n/texts.h"

namespace app {
namespace {

using namespace std::chrono;

// The order is that of std::chrono::weekday, Sunday being 0: weekdayIn() and weekdayName() use the
// index as the day.
constexpr std::array kWeekdays = {"SUNDAY", "MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY"};

std::optional<weekday> weekdayIn(const std::string& name) {
  const auto found = std::ranges::find(kWeekdays, lowerCase(trimmed(name)), lowerCase);
  if (found == kWeekdays.end()) return std::nullopt;
  return weekday(static_cast<unsigned>(found - kWeekdays.begin()));
}

std::vector<weekday> weekdaysIn(const std::string& names) {
  std::vector<weekday> days;
  std::istringstream list(names);
  for (std::string name; std::getline(list, name, ',');) {
    const auto day = weekdayIn(name);
    // Unknown names and repeated days are skipped: "MONDAY,FRIDAY,MONDAY" gives Monday and Friday.
    if (day && std::ranges::find(days, *day) == days.end()) days.push_back(*day);
  }
  return days;
}

std::optional<year_month_day> dayIn(const std::string& text) {
  int y = 0;
  unsigned m = 0, d = 0;
  // Text after the third number is ignored, so a date with a time behind it can be read as well. A
  // day that the calendar lacks, as 2025-02-30, fails at ok() below.
  if (std::sscanf(text.c_str(), "%d-%u-%u", &y, &m, &d) != 3) return std::nullopt;
  const year_month_day day{year(y), month(m), std::chrono::day(d)};
  return day.ok() ? std::optional(day) : std::nullopt;
}

// Adding to local_days carries over the end of a month: January 28 gives February 4.
year_month_day weekAfter(year_month_day day) { return year_month_day(local_days(day) + days(7)); }

}  // namespace

MonthlyPattern MonthlyPattern::of(year_month_day day) {
  const int number = static_cast<int>(unsigned(day.day()));
  // Days 1 to 7 are the first of their weekday, 8 to 14 the second. Day 24 gives 23 / 7 + 1 = 4;
  // day 29 gives 5, which not every month has, and so counts as the last.
  const int nth = (number - 1) / 7 + 1;
  return {.dayOfMonth = number, .nth = nth <= 4 ? nth : -1, .nthDay = weekday(local_days(day))};
}

Recurrence Recurrence::startingOn(year_month_day day) {
  return {.days = {weekday(local_days(day))}, .monthly = MonthlyPattern::of(day), .endDate = weekAfter(day)};
}

Recurrence Recurrence::of(const MeetingModel& meeting, year_month_day firstDay) {
  Recurrence known = startingOn(firstDay);
  known.on = true;
  if (meeting.recurrenceUnit == "WEEK") known.unit = RepeatUnit::week;
  if (meeting.recurrenceUnit == "MONTH") known.unit = RepeatUnit::month;
  known.interval = static_cast<int>(meeting.recurrenceInterval.value_or(1));
  // Without a readable weekday, the one of the first day stays.
  if (auto days = weekdaysIn(meeting.recurrenceDaysOfWeek.value_or("")); !days.empty()) known.days = std::move(days);
  known.monthly.byWeekday = meeting.recurrenceMonthlyMode == "NTH_WEEKDAY";
  known.monthly.dayOfMonth = static_cast<int>(meeting.recurrenceDayOfMonth.value_or(known.monthly.dayOfMonth));
  known.monthly.nth = static_cast<int>(meeting.recurrenceNth.value_or(known.monthly.nth));
  known.monthly.nthDay = weekdayIn(meeting.recurrenceNthWeekday.value_or("")).value_or(known.monthly.nthDay);
  // If a meeting has both a number of occurrences and an end date, the number wins.
  if (meeting.recurrenceOccurrences) {
    known.end = RepeatEnd::afterOccurrences;
    known.occurrences = static_cast<int>(*meeting.recurrenceOccurrences);
  } else if (meeting.recurrenceEndDate) {
    known.end = RepeatEnd::byDate;
    known.endDate = dayIn(*meeting.recurrenceEndDate).value_or(known.endDate);
  }
  return known;
}

void Recurrence::moveStart(year_month_day from, year_month_day to) {
  // Only a choice of exactly the old weekday moves along. From a Monday to a Wednesday, {Monday}
  // becomes {Wednesday}, but {Monday, Friday} stays.
  if (days == std::vector{weekday(local_days(from))}) days = {weekday(local_days(to))};
  const bool byWeekday = monthly.byWeekday;
  monthly = MonthlyPattern::of(to);
  monthly.byWeekday = byWeekday;
  if (endDate < to) endDate = weekAfter(to);
}

void Recurrence::toggleDay(weekday day) {
  // std::erase() tells how many it removed; zero means that the day wasn't chosen. The last day
  // can go too: faultsOf() objects to an empty weekly choice.
  if (!std::erase(days, day)) days.push_back(day);
}

std::string repeatUnitText(RepeatUnit unit) {
  switch (unit) {
    case RepeatUnit::day:
      return texts.meeting_repeatDaily;
    case RepeatUnit::week:
      return texts.meeting_repeatWeekly;
    case RepeatUnit::month:
      return texts.meeting_repeatMonthly;
    case RepeatUnit::noFixedTime:
      return texts.meeting_recurrenceNoFixedTime;
  }
  return "";
}

std::string repeatUnitNoun(RepeatUnit unit, int interval) {
  if (unit == RepeatUnit::week) return texts.meeting_repeatUnitWeeks(interval);
  if (unit == RepeatUnit::month) return texts.meeting_repeatUnitMonths(interval);
  return texts.meeting_repeatUnitDays(interval);
}

std::string nthText(int nth, weekday day) {
  if (nth == 2) return texts.meeting_nthSecond(day);
  if (nth == 3) return texts.meeting_nthThird(day);
  if (nth == 4) return texts.meeting_nthFourth(day);
  return nth == -1 ? texts.meeting_nthLast(day) : texts.meeting_nthFirst(day);
}

std::string weekdayName(weekday day) { return kWeekdays[day.c_encoding()]; }

}  // namespace app
