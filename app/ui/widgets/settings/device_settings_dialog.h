// Camera, microphone, speakers and background in one place, for those who are about to join, and for a
// meeting in a narrow window.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// What the meeting lets the user turn on.
struct DeviceRights {
  bool camera = true, microphone = true;
};
void showDeviceSettings(GtkWidget* context, DeviceRights rights, bool dark = false);

}  // namespace app
