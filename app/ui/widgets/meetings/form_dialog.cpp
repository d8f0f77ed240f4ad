/*
 * Lays out a long form between a fixed header and footer, and opens it as a layer owned by the
 * asking page. The place is worked out from the size of the window.
 */
#include "ui/widgets/meetings/form_dialog.h"

#include <algorithm>

#include "ui/theme/app_theme.h"

using namespace ui;

namespace app {

static Rect placeForm(Size window, El) {
  if (!isWideLayout(window)) return {0, 0, window.width, window.height};
  // Nine tenths of the window's height within fixed bounds: 500 gives 450, and from 608 on it
  // stays at 547.
  const int width = 558, height = std::clamp(window.height * 9 / 10, 420, 547);
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

El formFrame(const FormFrame& parts) {
  const El header = row(8, {text(parts.title, "title").expand(), parts.cross.align(kEnd, kCenter)});
  const El area = scroll(parts.fields);
  gtk_scrolled_window_set_overlay_scrolling(area.as<GtkScrolledWindow>(), FALSE);  // one sees that there is more
  const El buttons = row(24, {parts.cancel, parts.save}).css("schedule-footer");
  // Gives both buttons the same width, however long their words are.
  gtk_box_set_homogeneous(buttons.as<GtkBox>(), TRUE);
  const El frame = column(0, {header.css("schedule-header"), area, buttons});
  return frame.css("schedule").role(ATK_ROLE_DIALOG).label(parts.title);
}

void openForm(Component& asking, El form, std::function<void()> leave) {
  Layers::of(asking.root())
      .open({.content = form.css("schedule-dialog"),
             .place = placeForm,
             .barrier = "dim",
             .dismiss = std::move(leave),
             .besideDismisses = false,
             .owner = asking.root()});
}

}  // namespace app
