// Two fingers on a touchscreen or touchpad that enlarge what lies between them.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Tells again and again by how much, and where in the widget the middle between them is.
void onPinch(GtkWidget* widget, std::function<void(double factor, double x, double y)> zoom);

}  // namespace app
