// Days by the clock of this device, spans of them, and lengths of time.
#pragma once

#include <chrono>
#include <string>

namespace app {

/// Both days count. The end is never before the start.
struct DateRange {
  std::chrono::year_month_day start, end;
  bool contains(std::chrono::year_month_day day) const { return start <= day && day <= end; }
  bool operator==(const DateRange&) const = default;
};

struct DateTimeUtils {
  using Time = std::chrono::system_clock::time_point;

  static std::chrono::year_month_day localDay(Time time);
  static bool isToday(Time time, Time now = std::chrono::system_clock::now());
  static bool isTomorrow(Time time, Time now = std::chrono::system_clock::now());
  /// Today as "2026-12-24".
  static std::string today();
};

/// A day as the service writes it: "2026-12-24".
std::string isoDay(std::chrono::year_month_day day);

/// How long a recording or a film takes: "0:07", "45:07", "1:02:05".
std::string lengthInDigits(std::chrono::seconds length);

}  // namespace app
