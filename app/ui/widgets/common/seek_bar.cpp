/*
 * Wraps a GTK scale whose values are milliseconds. What the user does reaches the seek callback
 * through "change-value", while show() sets range and position without calling back. Between press
 * and release isHeld_ keeps show() from pulling the slider away, though the range is still
 * updated.
 */
#include "ui/widgets/common/seek_bar.h"

#include <cmath>

using namespace ui;
using std::chrono::milliseconds;

namespace app {

SeekBar::SeekBar(std::function<void(milliseconds)> seek) {
  const El scale = gtk_scale_new_with_range(GTK_ORIENTATION_HORIZONTAL, 0, 1, 1000);
  gtk_scale_set_draw_value(scale.as<GtkScale>(), FALSE);
  gtk_range_set_increments(scale.as<GtkRange>(), 1000, 10'000);
  gtk_range_set_round_digits(scale.as<GtkRange>(), 0);
  range_ = scale.as<GtkRange>();
  setRoot(scale.css("seek-bar").id("seek-bar"));
  onEvent(scale, "button-press-event", [this](GdkEvent* event) {
    if (event->type == GDK_BUTTON_PRESS) isHeld_ = true;  // not for a double click, which may have begun elsewhere
    return false;
  });
  // The assignment also yields the false that is returned, so GTK still gets the release.
  onEvent(scale, "button-release-event", [this](GdkEvent*) { return isHeld_ = false; });
  // Called only for what the user does, and before that is shown.
  auto moved = +[](GtkRange*, GtkScrollType, double value, gpointer seek) -> gboolean {
    (*static_cast<std::function<void(milliseconds)>*>(seek))(milliseconds(std::llround(std::max(0., value))));
    // FALSE lets GTK go on and move the slider itself.
    return FALSE;
  };
  // The signal handler owns the copied callback, which is deleted when the handler is disconnected
  // or the scale goes.
  g_signal_connect_data(
      scale, "change-value", G_CALLBACK(moved), new std::function(std::move(seek)),
      [](gpointer seek, GClosure*) { delete static_cast<std::function<void(milliseconds)>*>(seek); }, GConnectFlags(0));
}

void SeekBar::show(milliseconds position, milliseconds length) {
  if (length <= milliseconds(0)) position = length;  // it isn't known yet
  // An unknown length still gives a range from 0 to 1, with the slider at its start.
  gtk_range_set_range(range_, 0, std::max(1., double(length.count())));
  if (!isHeld_) gtk_range_set_value(range_, double(position.count()));
}

}  // namespace app
