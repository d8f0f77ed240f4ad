/*
 * Waits until the part has been painted, then moves the scrolled window around it, if there is
 * one.
 */
#include "ui/widgets/common/reveal.h"

#include "toolkit/widgets/events.h"

using namespace ui;

namespace app {

Task<void> reveal(Component& part) {
  co_await painted(part.root());
  GtkWidget* area = gtk_widget_get_ancestor(part.root(), GTK_TYPE_SCROLLED_WINDOW);
  if (!area) co_return;
  constexpr int kAround = 32;  // the name of a field stands above it
  GtkAdjustment* scroller = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(area));
  int top = 0;
  gtk_widget_translate_coordinates(part.root(), area, 0, 0, nullptr, &top);
  // `top` counts from the visible edge of the area. Scrolled by 300, a part 50 below that edge
  // lies at 350 in the content.
  const double from = gtk_adjustment_get_value(scroller) + top;
  gtk_adjustment_clamp_page(scroller, from - kAround, from + gtk_widget_get_allocated_height(part.root()) + kAround);
}

}  // namespace app
