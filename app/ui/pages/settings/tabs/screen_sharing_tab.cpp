/*
 * Puts the settings for viewing screens that others share into one titled group on a card.
 */
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/screen_viewing.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

El screenSharingTab() {
  return settingsCard(
      582, {settingsGroup(texts.room_ssWhenOthersShare, screenViewingSettings(texts.settings_windowSizeWhenViewing))});
}

}  // namespace app
