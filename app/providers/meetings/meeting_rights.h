// What one can do with a meeting, for all lists and pages that offer it.
#pragma once

#include "data/models/meeting_model.h"

namespace app {

/// Whether nobody can meet there any more.
bool isRetired(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

// For its host.
bool canEdit(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());
/// Not a past session of a series, because the whole series would go with it.
bool canDelete(const MeetingModel& meeting);

bool canManageParticipants(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

/// For everybody: planned and not over yet, or running.
bool canEnter(const MeetingModel& meeting, Time now = std::chrono::system_clock::now());

}  // namespace app
