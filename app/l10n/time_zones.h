// Time zones by name ("Europe/Berlin") or as a plain offset from UTC, and the clocks on their walls.
//
//   const TimeZone berlin{"Europe/Berlin"};
//   berlin.toTime(local_days(2027y / 7 / 1) + 10h)    08:00 UTC: in summer it is two hours ahead
//   timeZoneLabel(berlin, july)                       "(GMT+2:00) Berlin"
#pragma once

#include <chrono>
#include <string>
#include <vector>

namespace app {

/// What a clock shows, to the second. It means a moment only together with a zone.
using WallTime = std::chrono::local_seconds;

struct TimeZone {
  using Time = std::chrono::system_clock::time_point;

  std::string name;                ///< one that isKnown(); empty for a plain offset
  std::chrono::minutes offset{0};  ///< east of UTC; counts only without a name

  /// Of this device. Where its name cannot be told, the offset that it has now.
  static TimeZone ofDevice();
  /// Whether there is a zone of this name, such as "Asia/Dhaka" or "UTC".
  static bool isKnown(const std::string& name);

  std::chrono::minutes offsetAt(Time time) const;
  /// Whether the zone has this offset at some time of the year around `time`.
  bool everHas(std::chrono::minutes someOffset, Time time) const;

  WallTime toWall(Time time) const;
  /// Where clocks are put forward, a time that is left out becomes the first after it (02:30 becomes 03:00);
  /// where they are put back, a time that comes twice is the first.
  Time toTime(WallTime wall) const;

  bool operator==(const TimeZone&) const = default;
};

/// "(GMT+5:30) Kolkata"; a plain offset with a few cities that have it: "GMT(+5:30), New Delhi/Mumbai". Always read
/// from left to right.
std::string timeZoneLabel(const TimeZone& zone, TimeZone::Time time = std::chrono::system_clock::now());

/// The plain offsets that people choose from, from west to east.
const std::vector<TimeZone>& timeZoneOffsets();

/// The names to choose a preferred zone from, from west to east by their present offsets.
std::vector<std::string> timeZoneNames(TimeZone::Time now = std::chrono::system_clock::now());

}  // namespace app
