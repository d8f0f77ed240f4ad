#include "background_engine/transpose_conv_bias_op.h"

#include <algorithm>
#include <numeric>

namespace bg_engine {
namespace {

// The model's own description of the node.
struct Params {
  int32_t padding;  // 1: so that the output has stride times the input's size
  int32_t stride_width, stride_height;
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
TfLiteStatus Prepare(TfLiteContext* context, TfLiteNode* node) {
  const Params* params = paramsOf(node);
  TF_LITE_ENSURE(context, params != nullptr);
  TF_LITE_ENSURE(context, params->stride_width > 0 && params->stride_height > 0);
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
  dims->data[1] = outputSide(1, params->stride_height);
  dims->data[2] = outputSide(2, params->stride_width);
  dims->data[3] = weights->dims->data[0];
  return context->ResizeTensor(context, output, dims);
}

TfLiteStatus Eval(TfLiteContext* context, TfLiteNode* node) {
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
  const int kernel_height = weights->dims->data[1], kernel_width = weights->dims->data[2];
  const int out_height = out.dims->data[1], out_width = out.dims->data[2], out_depth = out.dims->data[3];
  const int top = totalPadding(params, kernel_height, height, params.stride_height) / 2;
  const int left = totalPadding(params, kernel_width, width, params.stride_width) / 2;

  float* pixel = out.data.f;
  for (int i = batches * out_height * out_width; i > 0; --i) {
    pixel = std::copy_n(bias, out_depth, pixel);
  }
  const float* source = in->data.f;
  for (int batch = 0; batch < batches; ++batch) {
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x, source += depth) {
        for (int ky = 0; ky < kernel_height; ++ky) {
          const int oy = y * params.stride_height + ky - top;
          if (oy < 0 || oy >= out_height) continue;
          for (int kx = 0; kx < kernel_width; ++kx) {
            const int ox = x * params.stride_width + kx - left;
            if (ox < 0 || ox >= out_width) continue;
            float* target = out.data.f + ((batch * out_height + oy) * out_width + ox) * out_depth;
            for (int oc = 0; oc < out_depth; ++oc) {
              const float* weight = weights->data.f + ((oc * kernel_height + ky) * kernel_width + kx) * depth;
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

TfLiteRegistration* RegisterConvolution2DTransposeBias() {
  static TfLiteRegistration registration{.prepare = Prepare, .invoke = Eval};
  return &registration;
}

}  // namespace bg_engine
