#pragma once

#include <gtk/gtk.h>

namespace ui {

/// Whether the user has animations turned on. Animated and FrameTime check this themselves.
bool wantsAnimations(GtkWidget* widget);

}  // namespace ui
