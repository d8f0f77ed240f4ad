#include "toolkit/widgets/presses.h"

#include "toolkit/widgets/events.h"

namespace ui {

void guardPresses(GtkWidget* widget, std::function<bool(const GdkEvent&)> astray) {
  GtkGesture* gesture = gtk_gesture_multi_press_new(widget);
  g_object_set_data_full(G_OBJECT(widget), "presses", gesture, g_object_unref);
  gtk_event_controller_set_propagation_phase(GTK_EVENT_CONTROLLER(gesture), GTK_PHASE_CAPTURE);
  on(gesture, "pressed", [gesture, astray = std::move(astray)] {
    GdkEventSequence* sequence = gtk_gesture_single_get_current_sequence(GTK_GESTURE_SINGLE(gesture));
    const GdkEvent* press = gtk_gesture_get_last_event(gesture, sequence);
    if (astray(*press)) gtk_gesture_set_state(gesture, GTK_EVENT_SEQUENCE_CLAIMED);
  });
}

}  // namespace ui
