#pragma once

#include <gtk/gtk.h>

#include <functional>

namespace ui {

/// Keeps the presses that are `astray`, as they were meant for something else, from everything in the widget.
void guardPresses(GtkWidget* widget, std::function<bool(const GdkEvent& press)> astray);

}  // namespace ui
