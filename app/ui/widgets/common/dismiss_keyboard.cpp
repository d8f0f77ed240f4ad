#include "ui/widgets/common/dismiss_keyboard.h"

namespace app {

void dismissKeyboard(GtkWidget* anyWidgetInTheWindow) {
  GtkWidget* window = gtk_widget_get_toplevel(anyWidgetInTheWindow);
  if (!GTK_IS_WINDOW(window)) return;
  GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(window));
  if (GTK_IS_EDITABLE(focus) || GTK_IS_TEXT_VIEW(focus))
    gtk_window_set_focus(GTK_WINDOW(window), nullptr);
}

ui::El dismissKeyboardOnTapOutside(ui::El child) {
  ui::onEvent(child, "button-press-event", [child](GdkEvent*) {
    dismissKeyboard(child);
    return false;
  });
  return child;
}

}  // namespace app
