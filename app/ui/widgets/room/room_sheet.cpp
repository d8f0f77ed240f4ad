#include "ui/widgets/room/room_sheet.h"

#include "ui/widgets/common/bottom_sheet.h"

using namespace ui;

namespace app {

constexpr double kHighest = .9;

El detail::roomSheet(El content) {
  // Without this, a list would be as low as it can be, and not as high as what is in it.
  if (GTK_IS_SCROLLED_WINDOW(content.operator GtkWidget*()))
    gtk_scrolled_window_set_propagate_natural_height(content.as<GtkScrolledWindow>(), TRUE);
  const El handle = El(gtk_event_box_new()).add(row(0).css("sheet-handle").align(kCenter, kCenter));
  const char* name = atk_object_get_name(gtk_widget_get_accessible(content));
  const El sheet = column(0, {handle, content.expand(true, true)}).css("dark room-sheet");
  return bottomSheet(sheet.role(ATK_ROLE_DIALOG).label(name ? name : ""), handle);
}

Layer detail::roomSheetLayer() {
  return {.place = [](Size window, El sheet) { return placeBottomSheet(window, sheet, kHighest); },
          .barrier = "dim",
          .isAnchored = true};
}

}  // namespace app
