/*
 * Turns points in time into days of the device's time zone, and days and lengths into text. The
 * questions about today and tomorrow rest on `localDay`, so they share its view of the zone.
 */
#include "core/utils/date_time_utils.h"

#include <fmt/format.h>

#include <ctime>

namespace app {

using namespace std::chrono;

year_month_day DateTimeUtils::localDay(Time time) {
  // The device may have travelled. Asking takes longer than all the rest, so a list asks once for all its rows.
  static steady_clock::time_point asked;
  // localtime_r need not look at the zone again by itself; tzset does.
  if (const auto now = steady_clock::now(); now - asked > 1s) {
    asked = now;
    tzset();
  }
  const std::time_t seconds = system_clock::to_time_t(time);
  std::tm local{};
  localtime_r(&seconds, &local);
  return year(local.tm_year + 1900) / (local.tm_mon + 1) / local.tm_mday;
}

bool DateTimeUtils::isToday(Time time, Time now) { return localDay(time) == localDay(now); }

bool DateTimeUtils::isTomorrow(Time time, Time now) {
  // Counting in sys_days carries over the end of a month: 31 January is followed by 1 February.
  return sys_days(localDay(time)) == sys_days(localDay(now)) + days(1);
}

std::string DateTimeUtils::today() { return isoDay(localDay(system_clock::now())); }

std::string isoDay(year_month_day day) {
  return fmt::format("{:04}-{:02}-{:02}", int(day.year()), unsigned(day.month()), unsigned(day.day()));
}

std::string lengthInDigits(seconds length) {
  // 3725 seconds give 1, 2 and 5, hence "1:02:05".
  const auto total = length.count(), hours = total / 3600, minutes = total / 60 % 60, rest = total % 60;
  return hours ? fmt::format("{}:{:02}:{:02}", hours, minutes, rest) : fmt::format("{}:{:02}", minutes, rest);
}

}  // namespace app
