#include "providers/screen_share_prefs_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/preference_toggle.h"

using namespace ui;

namespace app {

El screenSharingTab() {
  const auto prefs = screenSharePrefsProvider();
  const std::vector<SettingsRadioGroup<bool>::Option> sizes = {{false, texts.room_ssMaintainSize},
                                                               {true, texts.room_ssEnterFullscreen}};
  auto* size = new SettingsRadioGroup<bool>(texts.settings_windowSizeWhenViewing, sizes, false,
                                            [=](bool on) { prefs->setEnterFullscreenOnView(on); });
  watch(size->root(), prefs, &ScreenSharePrefs::enterFullscreenOnView, [size](bool on) { size->setValue(on); });
  const El fit = preferenceToggle(prefs, &ScreenSharePrefs::scaleToFit, &ScreenSharePrefsNotifier::setScaleToFit,
                                  texts.room_ssScaleToFit, texts.room_ssScaleToFitDesc);
  const El beside = preferenceToggle(prefs, &ScreenSharePrefs::sideBySide, &ScreenSharePrefsNotifier::setSideBySide,
                                     texts.room_ssSideBySide, texts.room_ssSideBySideDesc);
  return settingsCard(
      582, {settingsGroup(texts.room_ssWhenOthersShare,
                          {settingsRadioRow(texts.settings_windowSizeWhenViewing, size->root()), fit, beside})});
}

}  // namespace app
