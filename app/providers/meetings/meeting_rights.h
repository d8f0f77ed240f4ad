// What one can do with a meeting, for all lists and pages that offer it.
#pragma once

#include "data/models/meeting_model.h"

namespace app {

/// Nobody can meet there any more.
bool isRetired(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

// For its host.
bool canEdit(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());
/// Not where more would go than what one sees: a past session would take its whole series along.
bool canDelete(const MeetingModel& meeting);

bool canManageParticipants(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

/// For everybody: planned and not over yet, or running.
bool canEnter(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

}  // namespace app
