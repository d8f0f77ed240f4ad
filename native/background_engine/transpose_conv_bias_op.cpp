#include "background_engine/transpose_conv_bias_op.h"

#include <algorithm>
#include <numeric>

namespace bg_engine {
namespace {

// The model's own description of the node.
struct Params {
  int32_t padding;  // 1: so that the output has stride times the input's size
  int32_t strideWidth, strideHeight;
};

const Params* paramsOf(const TfLiteNode* node) {
  return node->custom_initial_data_size < int(sizeof(Params)) ? nullptr
                                                              : static_cast<const Params*>(node->custom_initial_data);
}

// How many rows or columns the output loses at both ends together.
int totalPadding(const Params& params, int kernel, int size, int stride) {
  return params.padding == 1 ? std::max(0, kernel - 1 - (size - 1) % stride) : 0;
}

const TfLiteTensor* inputAt(const TfLiteContext* context, const TfLiteNode* node, int index) {
  return &context->tensors[node->inputs->data[index]];
}

// The names in here show in the error texts.
TfLiteStatus prepare(TfLiteContext* context, TfLiteNode* node) {
  const Params* params = paramsOf(node);
  TF_LITE_ENSURE(context, params != nullptr);
  TF_LITE_ENSURE(context, params->strideWidth > 0 && params->strideHeight > 0);
  TF_LITE_ENSURE_EQ(context, node->inputs->size, 3);
  TF_LITE_ENSURE_EQ(context, node->outputs->size, 1);
  const TfLiteTensor *input = inputAt(context, node, 0), *weights = inputAt(context, node, 1),
                     *bias = inputAt(context, node, 2);
  TfLiteTensor* output = &context->tensors[node->outputs->data[0]];
  TF_LITE_ENSURE_EQ(context, input->dims->size, 4);
  TF_LITE_ENSURE_EQ(context, weights->dims->size, 4);
  TF_LITE_ENSURE_EQ(context, bias->dims->size, 1);
  TF_LITE_ENSURE_EQ(context, input->type, kTfLiteFloat32);
  TF_LITE_ENSURE_EQ(context, output->type, kTfLiteFloat32);
  TF_LITE_ENSURE_EQ(context, weights->type, kTfLiteFloat32);
  TF_LITE_ENSURE_EQ(context, bias->type, kTfLiteFloat32);
  TF_LITE_ENSURE_EQ(context, input->dims->data[3], weights->dims->data[3]);
  TF_LITE_ENSURE_EQ(context, weights->dims->data[0], bias->dims->data[0]);

  const auto outputSide = [&](int axis, int stride) {
    const int kernel = weights->dims->data[axis], size = input->dims->data[axis];
    return kernel + stride * (size - 1) - totalPadding(*params, kernel, size, stride);
  };
  TfLiteIntArray* dims = TfLiteIntArrayCreate(4);
  dims->data[0] = input->dims->data[0];
  dims->data[1] = outputSide(1, params->strideHeight);
  dims->data[2] = outputSide(2, params->strideWidth);
  dims->data[3] = weights->dims->data[0];
  return context->ResizeTensor(context, output, dims);
}

TfLiteStatus eval(TfLiteContext* context, TfLiteNode* node) {
  const TfLiteTensor *in = inputAt(context, node, 0), *weights = inputAt(context, node, 1);
  const float* bias = inputAt(context, node, 2)->data.f;
  const TfLiteTensor& out = context->tensors[node->outputs->data[0]];
  if (in->type != kTfLiteFloat32) {
    TF_LITE_KERNEL_LOG(context, "TransposeConvBias: type %d not supported.", in->type);
    return kTfLiteError;
  }
  const Params& params = *paramsOf(node);
  const int batches = in->dims->data[0], height = in->dims->data[1], width = in->dims->data[2],
            depth = in->dims->data[3];
  const int kernelHeight = weights->dims->data[1], kernelWidth = weights->dims->data[2];
  const int outHeight = out.dims->data[1], outWidth = out.dims->data[2], outDepth = out.dims->data[3];
  const int top = totalPadding(params, kernelHeight, height, params.strideHeight) / 2;
  const int left = totalPadding(params, kernelWidth, width, params.strideWidth) / 2;

  float* pixel = out.data.f;
  for (int i = batches * outHeight * outWidth; i > 0; --i) {
    pixel = std::copy_n(bias, outDepth, pixel);
  }
  const float* source = in->data.f;
  for (int batch = 0; batch < batches; ++batch) {
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x, source += depth) {
        for (int ky = 0; ky < kernelHeight; ++ky) {
          const int oy = y * params.strideHeight + ky - top;
          if (oy < 0 || oy >= outHeight) continue;
          for (int kx = 0; kx < kernelWidth; ++kx) {
            const int ox = x * params.strideWidth + kx - left;
            if (ox < 0 || ox >= outWidth) continue;
            float* target = out.data.f + ((batch * outHeight + oy) * outWidth + ox) * outDepth;
            for (int oc = 0; oc < outDepth; ++oc) {
              const float* weight = weights->data.f + ((oc * kernelHeight + ky) * kernelWidth + kx) * depth;
              target[oc] += std::inner_product(source, source + depth, weight, 0.f);
            }
          }
        }
      }
    }
  }
  return kTfLiteOk;
}

}  // namespace

TfLiteRegistration* registerConvolution2DTransposeBias() {
  static TfLiteRegistration registration{.prepare = prepare, .invoke = eval};
  return &registration;
}

}  // namespace bg_engine
