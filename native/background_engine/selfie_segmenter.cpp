#include "background_engine/selfie_segmenter.h"

#include <libyuv.h>
#include <tensorflow/lite/c/c_api.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "background_engine/image_ops.h"
#include "background_engine/transpose_conv_bias_op.h"

// In the library, but missing in its headers.
extern "C" {
void TfLiteInterpreterOptionsAddCustomOp(TfLiteInterpreterOptions* options, const char* name,
                                         const TfLiteRegistration* registration, int32_t min_version,
                                         int32_t max_version);
TfLiteDelegate* TfLiteXNNPackDelegateCreate(const void* options);
void TfLiteXNNPackDelegateDelete(TfLiteDelegate* delegate);
}

namespace bg_engine {
namespace {

uint8_t smoothStep(float value, float from, float to) {
  const float s = std::clamp((value - from) / (to - from), 0.f, 1.f);
  return uint8_t((3 - 2 * s) * s * s * 255 + 0.5f);
}

void sharpenMaskEdge(uint8_t* mask, int length) {
  static const auto lut = [] {
    std::array<uint8_t, 256> table;
    for (int i = 0; i < 256; ++i) table[i] = smoothStep(i, 110, 200);
    return table;
  }();
  for (int i = 0; i < length; ++i) mask[i] = lut[mask[i]];
}

// The dimensions of a tensor of floats with four of them, or zeros.
std::array<int, 4> shapeOf(const TfLiteTensor* tensor) {
  std::array<int, 4> dims{};
  if (tensor && TfLiteTensorNumDims(tensor) == 4 && TfLiteTensorType(tensor) == kTfLiteFloat32) {
    for (int i = 0; i < 4; ++i) dims[i] = TfLiteTensorDim(tensor, i);
  }
  return dims;
}

// Dark pictures are brightened for the model; it was trained in daylight.
float lowLightGain(const std::vector<uint8_t>& gray) {
  const float mean = std::accumulate(gray.begin(), gray.end(), 0.f) / gray.size();
  return mean < 110 ? std::min(2.5f, 110 / std::max(20.f, mean)) : 1;
}

}  // namespace

void SelfieSegmenter::Deleter::operator()(TfLiteModel* model) const { TfLiteModelDelete(model); }
void SelfieSegmenter::Deleter::operator()(TfLiteDelegate* delegate) const { TfLiteXNNPackDelegateDelete(delegate); }
void SelfieSegmenter::Deleter::operator()(TfLiteInterpreter* interpreter) const {
  TfLiteInterpreterDelete(interpreter);
}

uint8_t personLevel(float probability) { return smoothStep(probability, 0.15f, 0.45f); }

uint8_t followLevel(int before, int now) {
  if (std::abs(now - before) <= 17) return before;
  if (now > before) return (92 * now + 8 * before) / 100;
  const int haste = std::min(65, 3 * (before - now) / 4);
  return ((haste + 25) * now + (75 - haste) * before) / 100;
}

OutputLayout OutputLayout::of(const std::array<int, 4>& dims, int inputWidth, int inputHeight) {
  const auto [batch, first, second, third] = dims;
  if (second == inputHeight && third == inputWidth && first < 9) {
    return {.width = third, .height = second, .channels = first, .channelsFirst = true};
  }
  return {.width = second, .height = first, .channels = third};
}

float OutputLayout::at(const float* output, int pixel, int channel) const {
  return output[channelsFirst ? channel * width * height + pixel : pixel * channels + channel];
}

bool OutputLayout::holdsScores(const float* output) const {
  if (channels < 2) return false;
  double sum = 0;
  for (int c = 0; c < channels; ++c) sum += at(output, width * height / 2, c);
  return sum < 0.98 || sum > 1.02;
}

float OutputLayout::personProbability(const float* output, int pixel) const {
  const float first = at(output, pixel, 0);
  if (channels < 2) return first;
  return scores ? 1 / (1 + std::exp(first - at(output, pixel, 1))) : 1 - first;
}

std::unique_ptr<SelfieSegmenter> SelfieSegmenter::create(const std::string& modelPath, std::string& error, int threads,
                                                         InputNorm norm) {
  const auto fail = [&](std::string reason) {
    error = std::move(reason);
    return nullptr;
  };
  std::unique_ptr<SelfieSegmenter> self(new SelfieSegmenter);
  self->norm_ = norm;
  self->model_.reset(TfLiteModelCreateFromFile(modelPath.c_str()));
  if (!self->model_) return fail("failed to load model: " + modelPath);

  const std::unique_ptr<TfLiteInterpreterOptions, decltype(&TfLiteInterpreterOptionsDelete)> options(
      TfLiteInterpreterOptionsCreate(), TfLiteInterpreterOptionsDelete);
  TfLiteInterpreterOptionsSetNumThreads(options.get(), threads);
  TfLiteInterpreterOptionsAddCustomOp(options.get(), kConvolution2DTransposeBias, registerConvolution2DTransposeBias(),
                                      1, 1);
  self->delegate_.reset(TfLiteXNNPackDelegateCreate(nullptr));  // 1 ms instead of 8
  if (self->delegate_) TfLiteInterpreterOptionsAddDelegate(options.get(), self->delegate_.get());
  self->interpreter_.reset(TfLiteInterpreterCreate(self->model_.get(), options.get()));
  if (!self->interpreter_) return fail("failed to create TFLite interpreter");
  if (TfLiteInterpreterAllocateTensors(self->interpreter_.get()) != kTfLiteOk) {
    return fail("TFLite AllocateTensors failed");
  }

  const auto input = shapeOf(TfLiteInterpreterGetInputTensor(self->interpreter_.get(), 0));
  if (input[0] != 1 || input[1] < 1 || input[2] < 1 || input[3] != 3) {
    return fail("unexpected model input tensor");
  }
  self->inputHeight_ = input[1];
  self->inputWidth_ = input[2];
  const auto output = shapeOf(TfLiteInterpreterGetOutputTensor(self->interpreter_.get(), 0));
  if (output[0] != 1 || output[1] < 1 || output[2] < 1 || output[3] < 1) {
    return fail("unexpected model output tensor");
  }
  self->output_ = OutputLayout::of(output, input[2], input[1]);
  self->resized_.resize(input[1] * input[2] * 4);
  self->lowGray_.resize(input[1] * input[2]);
  self->lowMask_.resize(self->output_.width * self->output_.height);
  return self;
}

bool SelfieSegmenter::infer(const uint8_t* frame, int width, int height) {
  libyuv::ARGBScale(frame, width * 4, width, height, resized_.data(), inputWidth_ * 4, inputWidth_, inputHeight_,
                    libyuv::kFilterBox);
  brightnessOfBGRA(resized_.data(), lowGray_.size(), lowGray_.data());

  // The tensor's own memory, so that nothing is copied.
  TfLiteTensor* input = TfLiteInterpreterGetInputTensor(interpreter_.get(), 0);
  float* values = static_cast<float*>(TfLiteTensorData(input));
  if (!values) return false;
  const float gain = lowLightGain(lowGray_) / 255;
  const float scale = norm_ == InputNorm::MinusOneToOne ? 2 : 1, shift = 1 - scale;
  for (size_t i = 0; i < lowGray_.size(); ++i) {
    for (int c = 0; c < 3; ++c) {
      values[i * 3 + c] = std::min(1.f, resized_[i * 4 + 2 - c] * gain) * scale + shift;
    }
  }
  if (TfLiteInterpreterInvoke(interpreter_.get()) != kTfLiteOk) return false;
  const TfLiteTensor* tensor = TfLiteInterpreterGetOutputTensor(interpreter_.get(), 0);
  const float* output = static_cast<const float*>(TfLiteTensorData(tensor));
  if (!output) return false;

  if (!inferred_) output_.scores = output_.holdsScores(output);
  for (size_t i = 0; i < lowMask_.size(); ++i) {
    const uint8_t level = personLevel(output_.personProbability(output, i));
    lowMask_[i] = inferred_ ? followLevel(lowMask_[i], level) : level;
  }
  inferred_ = true;
  return true;
}

void SelfieSegmenter::emitMask(const uint8_t* frame, int width, int height, uint8_t* mask) {
  smoothMask_ = lowMask_;
  scratch_.resize(std::max(lowMask_.size(), size_t(width) * height));
  boxBlur3x3Gray(smoothMask_.data(), scratch_.data(), output_.width, output_.height);
  if (output_.width == inputWidth_ && output_.height == inputHeight_) {
    fullGray_.resize(size_t(width) * height);
    brightnessOfBGRA(frame, width * height, fullGray_.data());
    upsampler_.upsample(smoothMask_.data(), lowGray_.data(), inputWidth_, inputHeight_, fullGray_.data(), width, height,
                        mask);
  } else {
    resizeBilinearGray(smoothMask_.data(), output_.width, output_.height, mask, width, height);
    boxBlur3x3Gray(mask, scratch_.data(), width, height);
  }
  sharpenMaskEdge(mask, width * height);
  erodeGray3x3(mask, scratch_.data(), width, height);
}

bool SelfieSegmenter::segment(const uint8_t* frame, int width, int height, uint8_t* mask) {
  if (!infer(frame, width, height)) return false;
  emitMask(frame, width, height, mask);
  return true;
}

}  // namespace bg_engine
