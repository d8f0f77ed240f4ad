/*
 * Draws a row of rounded bars that glide to their latest levels in 90 ms. setLevels() only sets
 * the targets; draw() reads where each bar is at that moment.
 */
#include "ui/widgets/common/audio_level_meter.h"

#include <algorithm>

namespace app {

constexpr double kGap = 4, kSilent = 3, kLoud = 28;

AudioLevelMeter::AudioLevelMeter(int bars, Color color, int height) : color_(color), height_(height) {
  for (int i = 0; i < bars; ++i) bars_.push_back(std::make_unique<ui::Animated>(root(), 0));
  root().role(ATK_ROLE_LEVEL_BAR);
}

void AudioLevelMeter::setLevels(const std::vector<double>& levels) {
  for (std::size_t i = 0; i < bars_.size(); ++i) {
    bars_[i]->moveTo(i < levels.size() ? std::clamp(levels[i], 0.0, 1.0) : 0, std::chrono::milliseconds(90));
  }
}

void AudioLevelMeter::draw(cairo_t* cr, ui::Size size) {
  // Gaps lie only between bars: 7 bars in 56 pixels get (56 - 24) / 7, about 4.6 each.
  const double width = (size.width - kGap * double(bars_.size() - 1)) / double(bars_.size());
  cairo_set_source_rgb(cr, (color_ >> 16 & 255) / 255.0, (color_ >> 8 & 255) / 255.0, (color_ & 255) / 255.0);
  for (std::size_t i = 0; i < bars_.size(); ++i) {
    // Silence still leaves a stub of 3; a level of 0.5 gives 3 + 25 * 0.5 = 15.5.
    const double height = kSilent + (kLoud - kSilent) * bars_[i]->value();
    const double x = double(i) * (width + kGap);
    ui::roundedPath(cr, rtl() ? size.width - x - width : x, size.height - height, width, height, 2);
  }
  cairo_fill(cr);
}

}  // namespace app
