// What stands under each tab of the settings. Every change counts at once.
#pragma once

#include <vector>

#include "toolkit/widgets/element.h"

namespace app {

ui::El generalTab();
ui::El audioVideoTab();
ui::El displayControlsTab();
ui::El recordingTranscriptTab();
ui::El screenSharingTab();
ui::El securityTab();

// The rows of the general tab, also for pages of their own.
std::vector<ui::El> generalRows(int width);  // of the selects
struct ToggleWords {
  const char *label, *description;
};
struct DeviceNotifications {
  ui::El all, sound;
};
DeviceNotifications deviceNotifications(ToggleWords forAll, ToggleWords forSound);

}  // namespace app
