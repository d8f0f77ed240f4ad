#include "ui/widgets/common/dismiss_keyboard.h"

#include "toolkit/widgets/presses.h"

namespace app {

void dismissKeyboard(GtkWidget* anyWidgetInTheWindow) {
  GtkWidget* focus = ui::focusOf(anyWidgetInTheWindow);
  if (!GTK_IS_EDITABLE(focus) && !GTK_IS_TEXT_VIEW(focus)) return;
  gtk_window_set_focus(GTK_WINDOW(gtk_widget_get_toplevel(focus)), nullptr);
}

ui::El dismissKeyboardOnTapOutside(ui::El child) {
  // A swipe that brings GNOME's own keyboard ends here after 9 of the screen's pixels: 4 of ours on a fine one.
  constexpr int kSlack = 3;
  const auto dismiss = [child](GtkWidget* pressed) {
    if (pressed != ui::focusOf(child)) dismissKeyboard(child);  // GtkTextView also passes on a press that it has used
  };
  ui::onPress(child, dismiss, kSlack);
  return child;
}

}  // namespace app
