// A window among those of other programs.
#pragma once

#include <gtk/gtk.h>

namespace ui {

/// The window comes before the others and gets the keyboard. Only for what the user has just asked for, be it in
/// another program.
void bringToFront(GtkWindow* window);
/// The window comes back, and the keyboard stays where it is, be it nowhere.
void unminimise(GtkWindow* window);

}  // namespace ui
