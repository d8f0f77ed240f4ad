/*
 * Holds what DEFINE_RECORD generates for the whiteboard session record.
 */
#include "data/models/whiteboard_session.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(WhiteboardSession)

}  // namespace app
