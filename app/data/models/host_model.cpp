/*
 * Defines the records for a single host entry and for a page.
 */
#include "data/models/host_model.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(HostModel)
DEFINE_RECORD(HostPage)

}  // namespace app
