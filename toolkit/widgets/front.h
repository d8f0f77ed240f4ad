// A window among those of other programs.
#pragma once

#include <gtk/gtk.h>

#include "toolkit/state/provider.h"

namespace ui {

/// The window comes before the others and gets the keyboard. Only for what the user has just asked for, be it in
/// another program.
void bringToFront(GtkWindow* window);
/// The window goes below the others.
void sendToBack(GtkWindow* window);
/// The window comes back, and the keyboard stays where it is, be it nowhere.
void unminimise(GtkWindow* window);
/// The window comes to the workspace in use, and along to each other one. A window that is on all of them at once would
/// do, too, but GNOME and KDE then give it the keyboard at each change.
[[nodiscard]] app::Subscription followUser(GtkWindow* window);

}  // namespace ui
