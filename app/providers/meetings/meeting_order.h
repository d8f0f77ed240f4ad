// In which order meetings are listed. The same meetings always stand in the same order.
#pragma once

#include <vector>

#include "data/models/meeting_model.h"

namespace app {

bool compareByStartAscending(const MeetingModel& a, const MeetingModel& b);
bool compareByStartDescending(const MeetingModel& a, const MeetingModel& b);

/// What the home page shows, five at most: rooms that are open now, then what comes next, then what
/// should have begun.
std::vector<MeetingModel> homeUpcomingMeetings(std::vector<MeetingModel> meetings,
                                               Time now = std::chrono::system_clock::now());

}  // namespace app
