#pragma once

#include <gtk/gtk.h>

#include <string>

namespace ui {

/// What has this id in the widget and is on screen; null if nothing has.
GtkWidget* findById(GtkWidget* from, const std::string& id);

}  // namespace ui
