// When meetings take place, in the words and the reading direction of the interface's language.
#pragma once

#include <optional>
#include <string>

#include "data/models/meeting_model.h"

namespace app {

const char* comma();               ///< ", " as the language writes it
std::string clockTime(Time time);  ///< "10:00 AM"
std::string dayText(Time time);    ///< "12 Mar 2027"
/// "Today" or "12 Mar 2027".
std::string dayOrToday(Time time, Time now = std::chrono::system_clock::now());
std::string dayAndTime(Time time, const char* between = comma());  ///< "12 Mar 2027, 10:00 AM"
/// "10:00 AM - 10:45 AM", or only the start.
std::string clockTimes(Time start, std::optional<Time> end);

/// "Today, 10:00 AM - 10:45 AM".
std::string comingTime(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());
/// "12 Mar 2027, 10:00 AM - 10:45 AM"
std::string dayAndTimes(const MeetingModel& meeting);
/// "12 Mar 2027, 10:00 AM - 10:45 AM, 45 min"
std::string pastTime(const MeetingModel& meeting);
/// "Starts in 25 minutes"; empty when it is less than one.
std::string startsIn(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

/// "45 min"
std::string lengthInMinutes(Time start, Time end);
/// How far this device's clock is ahead of UTC at that time: "GMT+5:30".
std::string gmtOffset(Time time);

}  // namespace app
