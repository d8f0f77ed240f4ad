#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Opens a link in the user's browser. Where there is none, the link is copied instead, and a toast says so.
Task<void> openLink(GtkWidget* context, std::string address);

}  // namespace app
