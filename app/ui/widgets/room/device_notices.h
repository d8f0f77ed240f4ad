#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// While `root` is there, tells when a device in use has gone or has failed, and what could not be done with it.
void tellAboutDevices(GtkWidget* root);

}  // namespace app
