#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Says, for as long as `root` is there, when a device in use has gone or gives up, and what
/// could not be done with it.
void tellAboutDevices(GtkWidget* root);

}  // namespace app
