// A picture that fills an area of its own size, whatever shape it has.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

class PictureView : public ui::Custom {
 public:
  explicit PictureView(ui::Size size) : size_(size) {}

  void show(Picture picture) { show(std::move(picture), size_); }
  void show(Picture picture, ui::Size size);
  /// Shown in place of a picture: that it is still loading, or why there is none.
  void show(ui::El sign, ui::Size size);

 protected:
  ui::Size minimum() const override { return size_; }
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  ui::Size size_;
  Picture picture_;
  std::shared_ptr<cairo_surface_t> cover_;  // the picture as large as it is on screen
};

}  // namespace app
