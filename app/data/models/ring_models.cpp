/*
 * Defines the records for incoming rings and for ring candidates.
 */
#include "data/models/ring_models.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(IncomingRing)
DEFINE_RECORD(RingCandidate)

}  // namespace app
