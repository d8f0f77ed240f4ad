/*
 * Defines the records for creating a meeting and changing one.
 */
#include "data/models/meeting_requests.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(MeetingCreateRequest)
DEFINE_RECORD(MeetingUpdateRequest)

}  // namespace app
