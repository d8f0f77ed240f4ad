// A white text for widgets that draw themselves.
#pragma once

#include <string>

#include "toolkit/widgets/ui.h"

namespace app {

class DrawnText {
 public:
  /// `height` of its letters, in pixels. What is wider than `maxWidth` is cut with an ellipsis.
  DrawnText(GtkWidget* widget, const std::string& text, double height, int maxWidth = -1);
  ui::Size size() const;
  /// From the current point on, to the right and down.
  void draw(cairo_t* cr) const;

 private:
  std::shared_ptr<PangoLayout> layout_;
};

}  // namespace app
