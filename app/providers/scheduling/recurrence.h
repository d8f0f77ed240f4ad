// How a meeting repeats, as its host chooses it in the schedule form.
#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "data/models/meeting_model.h"

namespace app {

enum class RepeatUnit { day, week, month, noFixedTime };
enum class RepeatEnd { never, byDate, afterOccurrences };

/// "Day 24 of the month", or "Fourth Thursday of the month".
struct MonthlyPattern {
  bool byWeekday = false;
  int dayOfMonth = 1;           ///< 1 to 31
  int nth = 1;                  ///< 1 to 4, or -1 for the last
  std::chrono::weekday nthDay;  ///< of which weekday

  /// The one that a meeting on this day suggests.
  static MonthlyPattern of(std::chrono::year_month_day day);
  bool operator==(const MonthlyPattern&) const = default;
};

/// What doesn't belong to the chosen unit and end is kept for when they are chosen again.
struct Recurrence {
  bool on = false;
  RepeatUnit unit = RepeatUnit::day;
  int interval = 1;                        ///< 1 to 30
  std::vector<std::chrono::weekday> days;  ///< of a weekly meeting, in the order in which they were chosen
  MonthlyPattern monthly;
  RepeatEnd end = RepeatEnd::never;
  std::chrono::year_month_day endDate{};
  int occurrences = 1;  ///< 1 to 50

  /// For a meeting that takes place first on this day.
  static Recurrence startingOn(std::chrono::year_month_day day);
  /// The recurrence of a planned meeting. What the meeting doesn't tell is as its first day suggests.
  static Recurrence of(const MeetingModel& meeting, std::chrono::year_month_day firstDay);

  /// Follows the first day: a weekly meeting on that weekday alone, the day of a monthly one, and an end that would be
  /// before the start.
  void moveStart(std::chrono::year_month_day from, std::chrono::year_month_day to);
  void toggleDay(std::chrono::weekday day);

  bool operator==(const Recurrence&) const = default;
};

/// "Weekly".
std::string repeatUnitText(RepeatUnit unit);
/// What follows the number in "Repeat every 3 weeks".
std::string repeatUnitNoun(RepeatUnit unit, int interval);
/// "First" or "Last", as it stands before this weekday; formatNthWeekday() writes the weekday.
std::string nthText(int nth, std::chrono::weekday day);

/// As the service writes it: "MONDAY".
std::string weekdayName(std::chrono::weekday day);

}  // namespace app
