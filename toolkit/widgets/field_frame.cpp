#include "toolkit/widgets/field_frame.h"

namespace ui {

El fieldFrame(El frame, El field) {
  const El presses = El(gtk_event_box_new()).add(frame);
  gtk_event_box_set_visible_window(presses.as<GtkEventBox>(), FALSE);
  onEvent(presses, "button-press-event", [=](GdkEvent* event) {
    if (gtk_get_event_widget(event) != presses) return false;
    // GTK also tells of a double press that was kept from here, as it was meant for what had been there before.
    if (event->type == GDK_BUTTON_PRESS) giveKeyboard(field);
    return true;
  });
  return presses;
}

}  // namespace ui
