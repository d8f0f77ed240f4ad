/*
 * Expands the record macro for ScreenSharePrefs in a single source file.
 */
#include "providers/preferences/screen_share_prefs_provider.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ScreenSharePrefs)

}  // namespace app
