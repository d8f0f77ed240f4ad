/*
 * Converts between board places, where 1 is the board's full width or height, and pixels on the
 * canvas, and derives new views from old ones. Panning and zooming leave the view they start from
 * unchanged.
 */
#include "services/whiteboard/viewport.h"

#include <algorithm>
#include <cmath>

namespace app {

static double allowed(double zoom) { return std::clamp(zoom, 0.1, 8.0); }

/// Ends where marks would no longer count.
static WbViewport withinReach(double zoom, WbPoint origin) {
  // At zoom 2 half a board is seen, so the origin stops 0.5 before the furthest place.
  const auto near = [&](double at) { return std::clamp(at, -kFurthestWbPoint, kFurthestWbPoint - 1 / zoom); };
  return {zoom, {near(origin.x), near(origin.y)}};
}

WbPoint WbViewport::toBoard(WbPoint screen, ui::Size size) const {
  return {screen.x / (size.width * zoom) + origin.x, screen.y / (size.height * zoom) + origin.y};
}

WbPoint WbViewport::toScreen(WbPoint board, ui::Size size) const {
  return {(board.x - origin.x) * zoom * size.width, (board.y - origin.y) * zoom * size.height};
}

WbViewport WbViewport::pannedBy(WbPoint delta, ui::Size size) const {
  // A drag of 100 pixels to the right, at zoom 2 and width 1000, lowers origin.x by 0.05.
  return withinReach(zoom, toBoard({-delta.x, -delta.y}, size));
}

WbViewport WbViewport::zoomedAt(WbPoint focus, ui::Size size, double newZoom) const {
  const WbPoint kept = toBoard(focus, size);
  // The distance from corner to focus at the new zoom: from 1 to 2 around the middle, 0.5 - 0.25
  // puts the origin at 0.25.
  const WbPoint shift = WbViewport{allowed(newZoom), {}}.toBoard(focus, size);
  return withinReach(allowed(newZoom), {kept.x - shift.x, kept.y - shift.y});
}

WbViewport WbViewport::fitTo(const std::optional<WbRect>& content) {
  if (!content || content->left >= content->right || content->top >= content->bottom) return {};
  constexpr double kFilled = 0.88;
  const double zoom =
      allowed(std::min(kFilled / (content->right - content->left), kFilled / (content->bottom - content->top)));
  // Content from 0.2 to 0.6 gets zoom 2.2 if its width decides, and origin.x 0.4 - 0.227.
  return {zoom, {(content->left + content->right) / 2 - 0.5 / zoom, (content->top + content->bottom) / 2 - 0.5 / zoom}};
}

int WbViewport::percent() const { return static_cast<int>(std::lround(zoom * 100)); }

}  // namespace app
