#include "providers/screen_share_prefs_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

El screenSharingTab() {
  const auto prefs = screenSharePrefsProvider();
  const std::vector<SettingsRadioGroup<bool>::Option> sizes = {{false, texts.room_ssMaintainSize},
                                                               {true, texts.room_ssEnterFullscreen}};
  auto* size = new SettingsRadioGroup<bool>(texts.settings_windowSizeWhenViewing, sizes, false,
                                            [=](bool on) { prefs->setEnterFullscreenOnView(on); });
  auto* fit = new SettingsToggleRow(texts.room_ssScaleToFit, texts.room_ssScaleToFitDesc, true,
                                    [=](bool on) { prefs->setScaleToFit(on); });
  auto* beside = new SettingsToggleRow(texts.room_ssSideBySide, texts.room_ssSideBySideDesc, false,
                                       [=](bool on) { prefs->setSideBySide(on); });
  const El card = settingsCard(
      582, {settingsGroup(
               texts.room_ssWhenOthersShare,
               {settingsRadioRow(texts.settings_windowSizeWhenViewing, size->root()), fit->root(), beside->root()})});
  watch(card, prefs, [=](const ScreenSharePrefs& now) {
    size->setValue(now.enterFullscreenOnView);
    fit->setValue(now.scaleToFit);
    beside->setValue(now.sideBySide);
  });
  return card;
}

}  // namespace app
