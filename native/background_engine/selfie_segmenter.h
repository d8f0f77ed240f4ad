// Finds the person in a camera picture with a TensorFlow Lite model.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "background_engine/guided_upsample.h"

struct TfLiteDelegate;
struct TfLiteInterpreter;
struct TfLiteModel;

namespace bg_engine {

/// How a model wants its colours.
enum class InputNorm { ZeroToOne, MinusOneToOne };

/// What a model says of one pixel, 0 to 255: unsure answers are pushed to one side.
uint8_t personLevel(float probability);
/// The level to show after `before` when the model now says `now`: small changes are noise, a
/// person appears at once and vanishes a little slower.
uint8_t followLevel(int before, int now);

/// Where a model's output keeps its answer: one channel for the person, or one for the background
/// and one for the person, as probabilities or as raw scores.
struct OutputLayout {
  int width = 0, height = 0, channels = 1;
  bool channelsFirst = false, scores = false;

  static OutputLayout of(const std::array<int, 4>& dims, int inputWidth, int inputHeight);
  float at(const float* output, int pixel, int channel) const;
  /// Probabilities of one pixel add up to 1; scores don't.
  bool holdsScores(const float* output) const;
  float personProbability(const float* output, int pixel) const;
};

/// Remembers the frames before, so one for each camera. One thread at a time.
class SelfieSegmenter {
 public:
  /// Null if the model can't be used; `error` then says why. Takes about 3 ms.
  static std::unique_ptr<SelfieSegmenter> create(const std::string& modelPath, std::string& error, int threads,
                                                 InputNorm norm);

  /// Fills `mask`, one byte for each pixel, 255 where the person is. The frame is B, G, R, A. On
  /// failure `mask` stays as it is.
  bool segment(const uint8_t* frame, int width, int height, uint8_t* mask);

  int inputWidth() const { return inputWidth_; }
  int inputHeight() const { return inputHeight_; }

 private:
  SelfieSegmenter() = default;
  bool infer(const uint8_t* frame, int width, int height);
  void emitMask(const uint8_t* frame, int width, int height, uint8_t* mask);

  struct Deleter {
    void operator()(TfLiteModel* model) const;
    void operator()(TfLiteDelegate* delegate) const;
    void operator()(TfLiteInterpreter* interpreter) const;
  };
  std::unique_ptr<TfLiteModel, Deleter> model_;
  std::unique_ptr<TfLiteDelegate, Deleter> delegate_;
  std::unique_ptr<TfLiteInterpreter, Deleter> interpreter_;

  InputNorm norm_ = InputNorm::ZeroToOne;
  int inputWidth_ = 0, inputHeight_ = 0;
  OutputLayout output_;
  bool inferred_ = false;

  std::vector<uint8_t> resized_, lowGray_, lowMask_, smoothMask_, fullGray_, scratch_;
  GuidedUpsampler upsampler_;
};

}  // namespace bg_engine
