/*
 * Defines the record that RecentMeeting declares, with no further logic.
 */
#include "data/models/recent_meeting.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(RecentMeeting)

}  // namespace app
