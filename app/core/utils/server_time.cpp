/*
 * Reads and writes the server's times and keeps a clock that runs by them. Parsing moves one
 * Scanner over the text from front to back, so the order of its steps is the order of the format.
 * The clock rests on one shared value, the server's time at the moment this computer started:
 * setServerClock checks the published number, updateServerClockOffset stores the value, and
 * serverNow adds the time since the start to it.
 */
#include "core/utils/server_time.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <charconv>
#include <ctime>

#include "toolkit/channel/value.h"

namespace app {
namespace {

/// Since the computer was started, with the time it slept. Unlike its clock, nobody sets it.
Time::duration sinceBoot() {
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

std::optional<Time> serverTimeAtBoot;  // none before the server has told its time

/// Takes a text apart from its front.
struct Scanner {
  std::string_view rest;

  bool accept(std::string_view any) {
    if (rest.empty() || any.find(rest.front()) == any.npos) return false;
    rest.remove_prefix(1);
    return true;
  }
  /// Exactly this many digits.
  std::optional<int> number(std::size_t digits) {
    // A failed read takes nothing away, so the next step still sees the same text.
    if (rest.size() < digits) return std::nullopt;
    int value = 0;
    for (const char c : rest.substr(0, digits)) {
      if (c < '0' || c > '9') return std::nullopt;
      value = value * 10 + (c - '0');
    }
    rest.remove_prefix(digits);
    return value;
  }
};

}  // namespace

std::optional<Time> parseServerTime(std::string_view text) {
  using namespace std::chrono;
  Scanner scan{text};
  const auto year = scan.number(4);
  // Dashes and colons may be missing: "20240501T0930" reads like "2024-05-01T09:30:00".
  scan.accept("-");
  const auto month = scan.number(2);
  scan.accept("-");
  const auto day = scan.number(2);
  if (!year || !month || !day || !scan.accept("T ")) return std::nullopt;
  const year_month_day date{std::chrono::year(*year), std::chrono::month(*month), std::chrono::day(*day)};

  const auto hour = scan.number(2);
  scan.accept(":");
  const int minute = scan.number(2).value_or(0);
  scan.accept(":");
  const int second = scan.number(2).value_or(0);
  microseconds fraction{};
  if (scan.accept(".,")) {
    // ".25" gives 2 * 100 ms + 5 * 10 ms. After the sixth digit the unit has shrunk to 0, so
    // further digits are read but add nothing.
    for (microseconds unit = 100ms; const auto digit = scan.number(1); unit /= 10) fraction += unit * *digit;
  }
  if (!date.ok() || !hour || *hour > 23 || minute > 59 || second > 59) return std::nullopt;

  minutes zone{};
  if (!scan.rest.empty() && !scan.accept("Z")) {
    const bool behind = scan.rest.front() == '-';
    if (!scan.accept("+-")) return std::nullopt;
    const auto hours = scan.number(2);
    scan.accept(":");
    const auto more = scan.number(2);
    if (!hours || !more) return std::nullopt;
    zone = std::chrono::hours(*hours) + minutes(*more);
    if (behind) zone = -zone;
  }
  if (!scan.rest.empty()) return std::nullopt;
  // The zone is how far the local time is ahead of UTC, so it is taken off: 09:30+02:00 is 07:30
  // in UTC.
  const auto time = sys_days(date) + hours(*hour) + minutes(minute) + seconds(second) - zone;
  constexpr auto kLast = floor<days>(Time::max());  // in 2262: some services write "never" as 9999
  // The limits are whole days inside the range of Time, which leaves room to add the fraction
  // without an overflow.
  return std::clamp<sys_seconds>(time, -kLast.time_since_epoch() + sys_days(), kLast) + fraction;
}

std::string toServerTime(Time time) {
  // Rounded down, not towards zero: a quarter of a second before 1970 is second -1 and 750 ms, so
  // the fraction is not negative.
  const auto seconds = std::chrono::floor<std::chrono::seconds>(time);
  const auto rest = std::chrono::floor<std::chrono::milliseconds>(time - seconds);
  return fmt::format("{:%Y-%m-%dT%H:%M:%S}.{:03}Z", fmt::gmtime(std::chrono::system_clock::to_time_t(seconds)),
                     rest.count());
}

Time serverNow() { return serverTimeAtBoot ? *serverTimeAtBoot + sinceBoot() : std::chrono::system_clock::now(); }

// If the server says 12:00 two hours after the start, 10:00 is stored. Half an hour later
// serverNow gives 10:00 + 2:30.
void updateServerClockOffset(Time serverTime) { serverTimeAtBoot = serverTime - sinceBoot(); }

void setServerClock(const Value& config) {
  std::int64_t milliseconds = 0;
  if (const auto* number = config.get<std::int64_t>("serverTime")) milliseconds = *number;
  if (const auto* text = config.get<std::string>("serverTime")) {
    // A text that doesn't begin with a number leaves the 0, which is turned down below.
    std::from_chars(text->data(), text->data() + text->size(), milliseconds);
  }
  constexpr auto kLast = std::chrono::floor<std::chrono::milliseconds>(Time::max());
  // A time beyond the last would overflow when it is converted to the finer Time. A refused one
  // leaves the clock as it was.
  if (milliseconds <= 0 || milliseconds > kLast.time_since_epoch().count()) return;
  updateServerClockOffset(Time(std::chrono::milliseconds(milliseconds)));
}

}  // namespace app
