#include "providers/screen_share_prefs_provider.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ScreenSharePrefs)

constexpr const char* kKey = "screen_share_prefs";

ScreenSharePrefs ScreenSharePrefs::read(const StorageService& storage) {
  return storage.getRecord<ScreenSharePrefs>(kKey);
}

void ScreenSharePrefs::write(StorageService& storage) const { storage.setRecord(kKey, *this); }

}  // namespace app
