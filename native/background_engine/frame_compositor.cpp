/*
 * Blurs or replaces what lies behind the person in a B, G, R, A frame, in place. For each frame
 * process() asks the segmenter for a mask, prepares a background and blends both by that mask. A
 * blurred background is made anew each time, while a gradient or picture is kept until the effect
 * or the size changes. The mask and buffers carry over between frames without a lock; only
 * `effect_` is atomic and may be set from another thread.
 */
#include "background_engine/frame_compositor.h"

#include <algorithm>
#include <array>
#include <map>

#include "background_engine/image_decode.h"
#include "background_engine/image_ops.h"

namespace bg_engine {

std::shared_ptr<const Effect> loadEffect(const EffectConfig& config) {
  auto effect = std::make_shared<Effect>(config);
  if (config.kind == EffectKind::image &&
      !loadImageBGRA(config.imagePath, effect->picture, effect->width, effect->height)) {
    return nullptr;
  }
  return effect;
}

void generatePresetGradient(const std::string& name, int width, int height, uint8_t* out) {
  using Colour = std::array<float, 3>;  // R, G, B
  struct Preset {
    Colour start, middle, end;
  };
  static const std::map<std::string, Preset> kPresets = {
      {"aurora", {{16, 35, 59}, {28, 122, 112}, {48, 71, 212}}},
      {"studio", {{235, 221, 208}, {213, 193, 172}, {184, 138, 99}}},
      {"sunrise", {{36, 58, 100}, {255, 210, 125}, {11, 23, 48}}},
  };
  const auto found = kPresets.find(name);
  const Preset& preset = found == kPresets.end() ? kPresets.at("sunrise") : found->second;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // Runs from 0 at the top left towards 1 at the bottom right, with the middle colour at 0.55.
      // Halfway, at 0.5, `part` is 0.91, and the red of "aurora" is 16 + 12 x 0.91, cut to 26.
      const float along = (float(x) / width + float(y) / height) * 0.5f;
      const bool first = along <= 0.55f;
      const Colour &from = first ? preset.start : preset.middle, &to = first ? preset.middle : preset.end;
      const float part = first ? along / 0.55f : (along - 0.55f) / 0.45f;
      // Counts down because the presets are R, G, B and the output starts with B.
      for (int c = 2; c >= 0; --c) *out++ = uint8_t((to[c] - from[c]) * part + from[c]);
      *out++ = 255;
    }
  }
}

int blurFactor(int width, int height, float radius) {
  // 1280 x 720 with radius 12 gives the larger of 15 and 6, so 15. At 1920 x 1080 the 22 is cut to
  // 16.
  return std::clamp(std::max(std::min(width, height) / 48, int(radius) / 2), 4, 16);
}

FrameCompositor::FrameCompositor(std::unique_ptr<SelfieSegmenter> segmenter, std::shared_ptr<const Effect> effect,
                                 Log log)
    : segmenter_(std::move(segmenter)), log_(std::move(log)), effect_(std::move(effect)) {}

bool FrameCompositor::computePersonMask(const uint8_t* frame, int width, int height) {
  mask_.resize(size_t(width) * height);
  const bool found = segmenter_->segment(frame, width, height, mask_.data());
  if (!found && !failing_) log_("[bg-effect] segmentation inference failed");
  // Only the first failure in a row is logged, not one for each frame.
  failing_ = !found;
  // The size is noted only on success, so a failure before the first mask, or right after a change
  // of size, returns false.
  if (found) maskWidth_ = width, maskHeight_ = height;
  return maskWidth_ == width && maskHeight_ == height;  // otherwise the last one will do
}

void FrameCompositor::applyBlur(uint8_t* image, int width, int height, float radius) {
  const int factor = blurFactor(width, height, radius);
  // Has to agree with the size smoothBlurBGRA() works out for itself, which is why both use
  // reducedSide(). 1280 x 720 by 15 needs 85 x 48 pixels.
  const size_t size = size_t(reducedSide(width, factor)) * reducedSide(height, factor) * 4;
  blurSmall_.resize(size);
  blurScratch_.resize(size);
  smoothBlurBGRA(image, width, height, factor, 3, blurSmall_.data(), blurScratch_.data());
}

void FrameCompositor::drawBackground(const std::shared_ptr<const Effect>& effect, int width, int height) {
  // Comparing pointers is enough: `drawn_` keeps its effect alive, so a new one can't turn up at
  // the same address.
  if (drawn_ == effect && drawnWidth_ == width && drawnHeight_ == height) return;
  replacement_.resize(size_t(width) * height * 4);
  if (effect->config.kind == EffectKind::image) {
    coverResizeBGRA(effect->picture.data(), effect->width, effect->height, replacement_.data(), width, height);
  } else {
    generatePresetGradient(effect->config.presetName, width, height, replacement_.data());
  }
  drawn_ = effect;
  drawnWidth_ = width;
  drawnHeight_ = height;
}

bool FrameCompositor::process(uint8_t* frame, int width, int height) {
  // One copy serves the whole frame, since setEffect() may replace `effect_` at any moment.
  const std::shared_ptr<const Effect> effect = effect_;
  if (effect->config.kind == EffectKind::none) return false;
  if (!frame || width < 1 || height < 1) return false;

  if (!computePersonMask(frame, width, height)) {
    // Without a usable mask even a gradient or picture effect falls back to blurring everything,
    // the person included.
    applyBlur(frame, width, height, effect->config.blurRadius);
    return true;
  }
  if (effect->config.kind == EffectKind::blur) {
    // Without the person, who would otherwise glow around their own outline.
    blurred_.resize(size_t(width) * height * 4);
    cutOutBGRA(frame, mask_.data(), width * height, blurred_.data());
    applyBlur(blurred_.data(), width, height, effect->config.blurRadius);
    blendWithBackground(frame, blurred_.data(), mask_.data(), width * height);
  } else {
    drawBackground(effect, width, height);
    blendWithBackground(frame, replacement_.data(), mask_.data(), width * height);
  }
  return true;
}

}  // namespace bg_engine
