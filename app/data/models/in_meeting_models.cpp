/*
 * Defines the records for waiting people, members and local recording; a waiting person's initials
 * come from participantName.
 */
#include "data/models/in_meeting_models.h"

#include "core/utils/initials.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(WaitingParticipant)
DEFINE_RECORD(MeetingMember)
DEFINE_RECORD(LocalRecordingState)

std::string WaitingParticipant::initials() const { return initialsOf(participantName); }

}  // namespace app
