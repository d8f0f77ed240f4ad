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

/// Whether a form offers an option of a meeting, which is null for a new one. What the plan lacks is offered only where
/// the meeting has it already, so that it can be turned off. Dial-in also needs a number to call.
bool isOffered(bool MeetingModel::* option, bool isInPlan, const MeetingModel* meeting);

}  // namespace app
