// Which part of a whiteboard is seen. Places and sizes on the screen are pixels from the canvas's upper left corner.
#pragma once

#include "data/models/whiteboard_ops.h"
#include "toolkit/widgets/geometry.h"

namespace app {

/// On the board, as WbPoint.
struct WbRect {
  double left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const WbRect&) const = default;
};

struct WbViewport {
  double zoom = 1;  ///< 1 shows the whole board
  WbPoint origin;   ///< what is seen in the upper left corner

  WbPoint toBoard(WbPoint screen, ui::Size size) const;
  WbPoint toScreen(WbPoint board, ui::Size size) const;
  /// Moves the view so that what is drawn follows the hand.
  WbViewport pannedBy(WbPoint delta, ui::Size size) const;
  /// Between 10% and 800%. What is seen at `focus` stays there.
  WbViewport zoomedAt(WbPoint focus, ui::Size size, double newZoom) const;
  /// Shows all of it in the middle. With nothing to show, the whole board.
  static WbViewport fitTo(const std::optional<WbRect>& content);

  int percent() const;
  bool isDefault() const { return *this == WbViewport(); }
  bool operator==(const WbViewport&) const = default;
};

}  // namespace app
