/*
 * Expands the record macro for DisplayPrefs in a single source file.
 */
#include "providers/preferences/display_prefs_provider.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(DisplayPrefs)

}  // namespace app
