// Dates and times in the language of the interface, always with the digits 0 to 9:
//
//   formatDate(meeting.startTime, "EEE, MMM d")            "Thu, Dec 24", "jeu., déc. 24"
//   formatDate(meeting.startTime, localPattern("yMMMd"))   "Dec 24, 2026", "24 déc. 2026"
//
// Patterns are those of the Unicode CLDR (yyyy, MMM, EEEE, h:mm a ...). Main thread only.
#pragma once

#include <chrono>
#include <string>
#include <string_view>

namespace app {

/// A moment, as the clock shows it in `zone` ("Asia/Dhaka"); without one, in the device's zone.
std::string formatDate(std::chrono::system_clock::time_point time, std::string_view pattern,
                       const std::string& zone = "");

/// What a clock shows somewhere (time_zones.h).
std::string formatDate(std::chrono::local_seconds wall, std::string_view pattern);

/// A day of the calendar, such as the heading "LLLL y" of a month.
std::string formatDate(std::chrono::year_month_day day, std::string_view pattern);

/// "EEE" gives "Mon", "EEEE" gives "Monday", "EEEEE" gives "M".
std::string formatWeekday(std::chrono::weekday day, std::string_view pattern);

/// As it follows "First" or "Last": "Wednesday", "среда"; Arabic leaves out its article there ("أول أربعاء").
std::string formatNthWeekday(std::chrono::weekday day);

/// The day that weeks begin with, as people of the language expect it in the device's region: Monday for
/// English in Britain, Sunday in the United States.
std::chrono::weekday firstWeekday();

/// What a clock's parts are called: "hour", "minute", "AM/PM".
enum class ClockPart { hour, minute, halfOfDay };
std::string clockPartName(ClockPart part);

/// How the language itself writes these fields: "yMMMd" for a short date, "jm" for a time, with AM and
/// PM only where people use them. `english` is for screens that have a form of their own in English.
std::string localPattern(std::string_view fields, std::string_view english = "");

}  // namespace app
