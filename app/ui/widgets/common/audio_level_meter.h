// How loud a microphone is: bars that follow a list of levels from 0 (silence) to 1.
#pragma once

#include "toolkit/widgets/ui.h"
#include "ui/theme/app_colors.h"

namespace app {

class AudioLevelMeter : public ui::Custom {
 public:
  explicit AudioLevelMeter(int bars = 7, Color color = 0xFF0080FF, int height = 28);
  void setLevels(const std::vector<double>& levels);  // missing ones are silent

 protected:
  ui::Size minimum() const override { return {int(bars_.size()) * 8, height_}; }
  void draw(cairo_t* cr, ui::Size size) override;

 private:
  std::vector<std::unique_ptr<ui::Animated>> bars_;
  Color color_;
  int height_;
};

}  // namespace app
