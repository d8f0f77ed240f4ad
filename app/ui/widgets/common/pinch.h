// Two fingers on a touchscreen or touchpad that enlarge what lies between them.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Calls `zoom` again and again, with the factor and with the point in the widget that lies between the fingers.
void onPinch(GtkWidget* widget, std::function<void(double factor, double x, double y)> zoom);

}  // namespace app
