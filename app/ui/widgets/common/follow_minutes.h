// For what changes with the clock: "Today", "Starts in 5 minutes".
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Calls show(now) at once, and in every new minute as long as the widget is on screen.
void followMinutes(GtkWidget* widget, std::function<void(std::chrono::system_clock::time_point now)> show);

}  // namespace app
