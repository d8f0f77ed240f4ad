#include "ui/widgets/common/dismiss_keyboard.h"

namespace app {

void dismissKeyboard(GtkWidget* anyWidgetInTheWindow) {
  GtkWidget* focus = ui::focusOf(anyWidgetInTheWindow);
  if (!GTK_IS_EDITABLE(focus) && !GTK_IS_TEXT_VIEW(focus)) return;
  gtk_window_set_focus(GTK_WINDOW(gtk_widget_get_toplevel(focus)), nullptr);
}

ui::El dismissKeyboardOnTapOutside(ui::El child) {
  ui::onEvent(child, "button-press-event", [child](GdkEvent* event) {
    // GTK also tells of a double press that was kept from here. What it has opened has the keyboard by now.
    if (event->type != GDK_BUTTON_PRESS) return false;
    // GtkTextView also passes on a press that it has used.
    if (gtk_get_event_widget(event) != ui::focusOf(child)) dismissKeyboard(child);
    return false;
  });
  return child;
}

}  // namespace app
