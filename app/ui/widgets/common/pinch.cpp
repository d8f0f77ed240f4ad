/*
 * Turns the scale that GTK counts from the start of a gesture into a factor for each step.
 */
#include "ui/widgets/common/pinch.h"

namespace app {

void onPinch(GtkWidget* widget, std::function<void(double factor, double x, double y)> zoom) {
  GtkGesture* pinch = gtk_gesture_zoom_new(widget);
  g_object_set_data_full(G_OBJECT(widget), "pinch", pinch, g_object_unref);
  const auto before = std::make_shared<double>(1);
  ui::on(pinch, "begin", [before] { *before = 1; });
  ui::on(pinch, "scale-changed", [=, zoom = std::move(zoom)] {
    double x = 0, y = 0;
    gtk_gesture_get_bounding_box_center(pinch, &x, &y);
    const double scale = gtk_gesture_zoom_get_scale_delta(GTK_GESTURE_ZOOM(pinch));
    // When the scale goes from 1.2 to 1.5, the callback gets 1.25, and 1.5 is kept for the next
    // step.
    zoom(scale / std::exchange(*before, scale), x, y);
  });
}

}  // namespace app
