/*
 * Makes three rows from one shared preferences notifier: a radio group for the size, and two
 * switches. A press goes to the notifier's setter, and the watches bring the new value back to the
 * row.
 */
#include "ui/widgets/settings/screen_viewing.h"

#include "providers/preferences/screen_share_prefs_provider.h"
#include "ui/widgets/settings/preference_toggle.h"

using namespace ui;

namespace app {

std::vector<El> screenViewingSettings(const std::string& sizeLabel) {
  using Notifier = ScreenSharePrefsNotifier;
  const auto prefs = screenSharePrefsProvider();
  auto* size = new SettingsRadioGroup<bool>(
      sizeLabel, {{false, texts.room_ssMaintainSize}, {true, texts.room_ssEnterFullscreen}},
      prefs->state().enterFullscreenOnView, [prefs](bool on) { prefs->setEnterFullscreenOnView(on); });
  // The group takes its first value when it is built, and this keeps it in step afterwards.
  // preferenceToggle() sets up the same kind of watch for the other two rows.
  watch(size->root(), prefs, &ScreenSharePrefs::enterFullscreenOnView, [size](bool on) { size->setValue(on); });
  return {settingsRadioRow(sizeLabel, size->root()),
          preferenceToggle(prefs, &ScreenSharePrefs::scaleToFit, &Notifier::setScaleToFit, texts.room_ssScaleToFit,
                           texts.room_ssScaleToFitDesc),
          preferenceToggle(prefs, &ScreenSharePrefs::sideBySide, &Notifier::setSideBySide, texts.room_ssSideBySide,
                           texts.room_ssSideBySideDesc)};
}

}  // namespace app
