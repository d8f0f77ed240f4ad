// Where the marks of a whiteboard leave their ink: what is painted, hit by the eraser and fitted into view is the same.
// `size` is the canvas's, in pixels, as it shows the whole board: thin lines and small texts depend on it a little.
#pragma once

#include <pango/pangocairo.h>

#include <functional>

#include "data/models/whiteboard_board.h"
#include "services/whiteboard/viewport.h"

namespace app {

/// The size of stored pictures.
constexpr ui::Size kWbPictureSize{1600, 900};

/// The marks that the eraser touches on its way between two points. Its radius is a part of the board's height.
std::vector<WbMark> hitTest(const std::vector<WbMark>& marks, WbPoint from, WbPoint to, double radius,
                            ui::Size size = kWbPictureSize);

/// Nothing if there is nothing to see.
std::optional<WbRect> boundsOf(const WbOp& mark, ui::Size size = kWbPictureSize);
std::optional<WbRect> contentBounds(const std::vector<WbMark>& marks, ui::Size size = kWbPictureSize);

// For painting, in pixels:

/// Follows the lines of a stroke or shape. `begins`: the pen was lifted before.
void trace(const WbOp& mark, ui::Size size, const std::function<void(WbPoint to, bool begins)>& pen);
/// How thick these lines are.
double lineWidthOf(const WbOp& mark, ui::Size size);

/// A text laid out in the one size that all have, and how much larger it is shown. Pango keeps every size that it has
/// ever seen, which would be one for each step of zooming.
struct WbLayout {
  std::unique_ptr<PangoLayout, void (*)(gpointer)> layout;
  double scale;
};
WbLayout layoutOf(const WbText& text, ui::Size size);
void paintLayout(cairo_t* cr, const WbLayout& text, WbPoint pixel);

}  // namespace app
