#include "toolkit/widgets/presses.h"

#include <cmath>

#include "toolkit/widgets/events.h"

namespace ui {

static bool wasFinger = false;  // whether the last press was a finger's, and no mouse has moved since

static bool isFinger(const GdkEvent* event) {
  return gdk_device_get_source(gdk_event_get_source_device(event)) == GDK_SOURCE_TOUCHSCREEN;
}

void guardPresses(GtkWidget* widget, std::function<bool(const GdkEvent&)> astray) {
  GtkGesture* gesture = gtk_gesture_multi_press_new(widget);
  g_object_set_data_full(G_OBJECT(widget), "presses", gesture, g_object_unref);
  gtk_event_controller_set_propagation_phase(GTK_EVENT_CONTROLLER(gesture), GTK_PHASE_CAPTURE);
  const auto sequence = [gesture] { return gtk_gesture_single_get_current_sequence(GTK_GESTURE_SINGLE(gesture)); };
  const auto begin = std::make_shared<std::pair<double, double>>();
  on(gesture, "pressed", [=, astray = std::move(astray)] {
    const GdkEvent* const press = gtk_gesture_get_last_event(gesture, sequence());
    wasFinger = isFinger(press);
    gtk_gesture_get_point(gesture, sequence(), &begin->first, &begin->second);
    if (astray(*press)) gtk_gesture_set_state(gesture, GTK_EVENT_SEQUENCE_CLAIMED);
  });
  // A finger that moves on scrolls, and presses nothing: the widget gets it after all. One that taps only rolls a
  // little.
  on(gesture, "update", [=] {
    constexpr double kRoll = 24;
    double x = 0, y = 0;
    gtk_gesture_get_point(gesture, sequence(), &x, &y);
    if (sequence() && std::hypot(x - begin->first, y - begin->second) > kRoll)
      gtk_gesture_set_state(gesture, GTK_EVENT_SEQUENCE_DENIED);
  });
}

void dragWindow(GtkWindow* window, GdkEvent* press) {
  const GdkEventButton& mouse = press->button;
  gtk_window_begin_move_drag(window, int(mouse.button), int(mouse.x_root), int(mouse.y_root), mouse.time);
  // The window manager keeps the end of this press. The guards would wait for it, and heed no finger meanwhile.
  for (GtkWidget* at = gtk_get_event_widget(press); at; at = gtk_widget_get_parent(at))
    if (gpointer guard = g_object_get_data(G_OBJECT(at), "presses"))
      gtk_event_controller_reset(GTK_EVENT_CONTROLLER(guard));
}

GtkGesture* onPress(GtkWidget* widget, std::function<void(GtkWidget*)> handler, int slack) {
  GtkGesture* gesture = gtk_gesture_drag_new(widget);
  g_object_set_data_full(G_OBJECT(widget), "press", gesture, g_object_unref);
  on(gesture, "drag-end", [=, handler = std::move(handler)] {
    double x = 0, y = 0;
    if (!gtk_gesture_drag_get_offset(GTK_GESTURE_DRAG(gesture), &x, &y)) return;  // it has become something else
    GdkEventSequence* sequence = gtk_gesture_single_get_current_sequence(GTK_GESTURE_SINGLE(gesture));
    const GdkEvent* end = gtk_gesture_get_last_event(gesture, sequence);
    if (isFinger(end) && std::hypot(x, y) > slack) return;
    handler(gtk_get_event_widget(const_cast<GdkEvent*>(end)));
  });
  return gesture;
}

/// GTK asks at each move of the mouse, but also when something has changed: then it may be where a finger was last.
static gboolean keepFromFinger(GtkWidget* widget, int, int, gboolean, GtkTooltip*, gpointer) {
  g_autoptr(GdkEvent) event = gtk_get_current_event();
  if (event && event->type == GDK_MOTION_NOTIFY) wasFinger = false;
  if (wasFinger) g_signal_stop_emission_by_name(widget, "query-tooltip");
  return FALSE;
}
void keepTooltipFromFingers(GtkWidget* widget) {
  g_signal_connect(widget, "query-tooltip", G_CALLBACK(keepFromFinger), nullptr);
}

}  // namespace ui
