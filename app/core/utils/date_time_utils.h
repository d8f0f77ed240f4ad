// Days by the clock of this device.
#pragma once

#include <chrono>
#include <string>

namespace app {

struct DateTimeUtils {
  using Time = std::chrono::system_clock::time_point;

  static std::chrono::year_month_day localDay(Time time);
  static bool isToday(Time time, Time now = std::chrono::system_clock::now());
  static bool isTomorrow(Time time, Time now = std::chrono::system_clock::now());
  /// Today as "2026-12-24".
  static std::string today();
};

}  // namespace app
