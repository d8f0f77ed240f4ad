// The one operator of the person models that TensorFlow Lite doesn't bring along.
#pragma once

#include <tensorflow/lite/c/common.h>

namespace bg_engine {

inline constexpr const char* kConvolution2DTransposeBias = "Convolution2DTransposeBias";

/// A transposed convolution with a bias for each output channel. One record for the whole program.
TfLiteRegistration* registerConvolution2DTransposeBias();

}  // namespace bg_engine
