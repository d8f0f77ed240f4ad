// A picture under a circle: it is moved by dragging or with the arrows, and sized with the wheel or a slider.
#pragma once

#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/network_image.h"

namespace app {

class CropArea : public ui::Component {
 public:
  explicit CropArea(Picture picture);

  /// 1: the circle reaches from edge to edge of the picture's shorter side.
  void setZoom(double zoom);
  double largestZoom() const;
  /// Stands beside the area, and sets the zoom.
  ui::El slider();
  /// The square around the circle, made smaller if it is larger than this.
  Picture cropped(int largestSide) const;

 private:
  class Canvas;
  bool handle(const GdkEvent& event);
  void moveBy(double x, double y);
  double shorterSide() const;
  double cropSide() const { return shorterSide() / zoom_; }

  const Picture picture_;
  const std::shared_ptr<cairo_surface_t> surface_;
  Canvas* canvas_;
  ui::El slider_;
  double zoom_ = 1, x_, y_;       // the circle's middle, in the picture
  double dragX_ = 0, dragY_ = 0;  // where the pointer was
  bool isDragged_ = false;
};

}  // namespace app
