// A QR code: a text that phones read from the screen.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class QrCode : public ui::Custom {
 public:
  QrCode(const std::string& name, int side);
  void setText(const std::string& text);
  void setSide(int side);
  int side() const { return side_; }

 protected:
  ui::Size minimum() const override { return {side_, side_}; }
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  int side_;
  std::string text_;
};

}  // namespace app
