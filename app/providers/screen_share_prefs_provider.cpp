/*
 * Loads the stored preferences when the notifier is made, and after a change writes the whole set
 * back as JSON under one key.
 */
#include "providers/screen_share_prefs_provider.h"

#include "core/utils/json.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ScreenSharePrefs)

constexpr const char* kKey = "screen_share_prefs";

ScreenSharePrefsNotifier::ScreenSharePrefsNotifier() : StateNotifier({}) {
  const auto stored = parseJson(storage_->getString(kKey).value_or(""));
  if (const auto prefs = stored ? ScreenSharePrefs::fromJson(*stored) : Result<ScreenSharePrefs>()) set(*prefs);
}

// The state is updated first, because the text to store is made from it.
void ScreenSharePrefsNotifier::change(bool ScreenSharePrefs::* field, bool on) {
  update([&](auto& prefs) { prefs.*field = on; });
  storage_->setString(kKey, toJsonText(state().toJson()));
}

}  // namespace app
