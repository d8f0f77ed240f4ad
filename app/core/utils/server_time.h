// The server's clock and its way of writing times.
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

namespace app {

struct Value;

using Time = std::chrono::system_clock::time_point;

/// An ISO-8601 date-time; without a zone it is UTC. Nothing if the text is anything else.
std::optional<Time> parseServerTime(std::string_view text);

/// "2024-05-01T09:30:00.000Z"
std::string toServerTime(Time time);

/// The time by the server's clock, which countdowns, start times and the expiry of tokens go by. Until the server has
/// told its time, it is this computer's.
Time serverNow();
void updateServerClockOffset(Time serverTime);
/// By what the service publishes at /public/config.
void setServerClock(const Value& config);

}  // namespace app
