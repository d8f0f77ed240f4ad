#pragma once

#include <gtk/gtk.h>

namespace ui {

/// Whether the user has them on. Animated and FrameTime ask by themselves.
bool wantsAnimations(GtkWidget* widget);

}  // namespace ui
