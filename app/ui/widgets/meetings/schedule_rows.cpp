/*
 * Puts controls together with their captions, above them or beside them; both ways take the
 * caption from captionOf(), which appends an addition if there is one.
 */
#include "ui/widgets/meetings/schedule_rows.h"

using namespace ui;

namespace app {

static El captionOf(const std::string& caption, const std::string& addition) {
  const El line = row(4, {text(caption, "field-label")});
  return addition.empty() ? line : line.add(text(addition, "field-label secondary"));
}

El captioned(const std::string& caption, El control, const std::string& addition) {
  return column(6, {captionOf(caption, addition), control});
}

El labelled(const std::string& caption, El control, const std::string& addition) {
  // The fixed caption width is what lines up the controls of different rows.
  return row(24, {captionOf(caption, addition).size(150, -1).align(kStart, kCenter), control.align(kStart, kCenter)});
}

}  // namespace app
