// Puts a blur or a picture behind the person in a camera picture.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "background_engine/selfie_segmenter.h"

namespace bg_engine {

enum class EffectKind { none, blur, preset, image };

struct EffectConfig {
  EffectKind kind = EffectKind::none;
  float blurRadius = 12;
  std::string presetName;  // of a built-in gradient: "aurora", "studio" or "sunrise"
  std::string imagePath;
};

/// An effect with the picture that it takes. Never changed, so a frame in progress keeps its own.
struct Effect {
  EffectConfig config;
  std::vector<uint8_t> picture;
  int width = 0, height = 0;
};
/// Null if the picture can't be read. Reading takes a moment.
std::shared_ptr<const Effect> loadEffect(const EffectConfig& config);

/// Fills `out` (B, G, R, A) with a built-in gradient; an unknown name gives "sunrise".
void generatePresetGradient(const std::string& name, int width, int height, uint8_t* out);

/// By how much the background is reduced before it is blurred.
int blurFactor(int width, int height, float radius);

/// One for each camera. process() belongs to the thread of the frames, setEffect() to any other.
class FrameCompositor {
 public:
  using Log = std::function<void(const std::string&)>;

  FrameCompositor(std::unique_ptr<SelfieSegmenter> segmenter, std::shared_ptr<const Effect> effect, Log log);

  /// Holds from the next frame on.
  void setEffect(std::shared_ptr<const Effect> effect) { effect_ = std::move(effect); }

  /// False if process() would leave the next frame as it is.
  bool hasEffect() const { return effect_.load()->config.kind != EffectKind::none; }

  /// Changes a frame (packed B, G, R, A) in place. False if there was nothing to change. The room
  /// is never shown under an effect: as long as no person was found yet, everything is blurred.
  bool process(uint8_t* frame, int width, int height);

 private:
  bool computePersonMask(const uint8_t* frame, int width, int height);
  void applyBlur(uint8_t* image, int width, int height, float radius);
  void drawBackground(const std::shared_ptr<const Effect>& effect, int width, int height);

  const std::unique_ptr<SelfieSegmenter> segmenter_;
  const Log log_;
  std::atomic<std::shared_ptr<const Effect>> effect_;

  std::vector<uint8_t> mask_, blurred_, blurSmall_, blurScratch_;
  int maskWidth_ = 0, maskHeight_ = 0;  // 0 before the first mask
  bool failing_ = false;
  std::vector<uint8_t> replacement_;
  std::shared_ptr<const Effect> drawn_;  // what `replacement_` shows, at this size
  int drawnWidth_ = 0, drawnHeight_ = 0;
};

}  // namespace bg_engine
