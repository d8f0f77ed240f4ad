/*
 * Holds what DEFINE_RECORD generates for the preferences record.
 */
#include "data/models/user_settings.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(UserSettings)

}  // namespace app
