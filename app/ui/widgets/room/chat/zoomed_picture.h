// A picture that fits its area, to be looked at closely: the wheel or two fingers enlarge it, a drag moves it.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

class ZoomedPicture : public ui::Component {
 public:
  /// How large it may be shown, times the size at which all of it is seen.
  struct Range {
    double least, most;
  };
  /// A drag to the side, while all of it is seen, asks for the next one (1) or the one before (-1).
  ZoomedPicture(std::function<void(int)> turn, Range range);
  void show(Picture picture);  // in its full size; null: none
  /// The point at `x`, `y` stays where it is.
  void zoom(double factor, double x, double y);
  void zoom(double factor);  // around the middle
  double factor() const { return zoom_; }

 private:
  struct Canvas;
  void move(double x, double y);
  void watchPointer();

  Canvas* canvas_;
  double zoom_ = 1, x_ = 0, y_ = 0;  // x, y: from the area's middle to the picture's
  double heldX_ = 0, heldY_ = 0;     // where the pointer was last
  double pressedX_ = 0;
  bool isPinched_ = false;
  const std::function<void(int)> turn_;
  const Range range_;
};

}  // namespace app
