/*
 * Keeps the display preferences as one record under a single key, so they are loaded and saved
 * together.
 */
#include "providers/display_prefs_provider.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(DisplayPrefs)

constexpr const char* kKey = "display_prefs";

DisplayPrefs DisplayPrefs::read(const StorageService& storage) { return storage.getRecord<DisplayPrefs>(kKey); }

void DisplayPrefs::write(StorageService& storage) const { storage.setRecord(kKey, *this); }

}  // namespace app
