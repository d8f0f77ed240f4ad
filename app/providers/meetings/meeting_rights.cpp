/*
 * Answers from a meeting's own data, and the time where it matters, what may be done with it. Only
 * isOffered() also looks at the server's configuration.
 */
#include "providers/meetings/meeting_rights.h"

#include "providers/server_config_provider.h"

namespace app {

// A past meeting that can still be started isn't retired: it can be edited, though canEnter()
// refuses it.
bool isRetired(const MeetingModel& meeting, Time now) { return meeting.isPast(now) && !meeting.canStart; }

bool canEdit(const MeetingModel& meeting, Time now) { return !isRetired(meeting, now); }

bool canDelete(const MeetingModel& meeting) {
  return !meeting.isPersonal && !(meeting.sessionId && meeting.isRecurring());
}

bool canEnter(const MeetingModel& meeting, Time now) { return !meeting.isPast(now); }

bool canManageParticipants(const MeetingModel& meeting, Time now) { return canEnter(meeting, now); }

bool isOffered(bool MeetingModel::* option, bool isInPlan, const MeetingModel* meeting) {
  // Checked before the plan and the meeting: without numbers, dial-in isn't offered even where it
  // is on.
  if (option == &MeetingModel::dialInEnabled && serverConfigProvider()->state().dialInNumbers.empty()) return false;
  return isInPlan || (meeting && meeting->*option);
}

}  // namespace app
