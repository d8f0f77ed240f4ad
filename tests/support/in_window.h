// Whether a widget is in view, for what may have been scrolled away.
#pragma once

#include <gtk/gtk.h>

namespace driver {

/// Neither above the window's top nor below its bottom.
inline bool isInWindow(GtkWidget* widget) {
  GtkWidget* window = gtk_widget_get_toplevel(widget);
  int top = 0;
  gtk_widget_translate_coordinates(widget, window, 0, 0, nullptr, &top);
  return top >= 0 && top + gtk_widget_get_allocated_height(widget) <= gtk_widget_get_allocated_height(window);
}

}  // namespace driver
