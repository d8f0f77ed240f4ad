/*
 * Fits a slope and an offset that turn brightness into mask around each pixel of the small
 * picture, then applies them to the brightness of the full one. upsample() gets the means it needs
 * from boxMean(), derives the coefficients and averages them once more. widen() stretches their
 * rows to the full width, and applyRow() mixes two such rows for each row of the result. The
 * planes are members that serve several purposes within one call, so the order of the steps
 * matters.
 */
#include "background_engine/guided_upsample.h"

#include <algorithm>

#include "background_engine/image_ops.h"

namespace bg_engine {
namespace {

constexpr int kRadius = 4;
constexpr float kSmoothness = 0.002f;  // larger: brightness differences count less as edges

// One row of the result from the coefficients above and below it, each row a slope and then an
// offset for every pixel.
FOR_EVERY_PIXEL
void applyRow(const float* above, const float* below, float part, const uint8_t* guide, int width, uint8_t* out) {
  for (int x = 0; x < width; ++x) {
    const float slope = above[x] + (below[x] - above[x]) * part;
    const float offset = above[width + x] + (below[width + x] - above[width + x]) * part;
    // The fit was made with values from 0 to 1 and `guide` runs to 255, so only the offset is
    // multiplied. A fitted line can overshoot, hence the clamp before the cast.
    out[x] = uint8_t(int(std::clamp(guide[x] * slope + 255 * offset, 0.f, 255.f)));
  }
}

}  // namespace

// The mean over the (2 kRadius + 1)² pixels around each one, as far as they lie inside the picture.
void GuidedUpsampler::boxMean(const Plane& source, Plane& mean, int width, int height) {
  // How many pixels of the window count: 5 at the very edge of a wide row, 9 in its middle.
  const auto inside = [](int at, int size) {
    return float(std::min(at + kRadius, size - 1) - std::max(at - kRadius, 0) + 1);
  };
  rows_.resize(source.size());
  // The zeros on both sides add nothing to a sum, so the inner loop needs no test for the edges.
  padded_.assign(width + 2 * kRadius, 0);
  for (int y = 0; y < height; ++y) {
    const float* in = &source[size_t(y) * width];
    float* out = &rows_[size_t(y) * width];
    std::copy_n(in, width, &padded_[kRadius]);
    for (int x = 0; x < width; ++x) {
      float sum = 0;
      for (int i = 0; i <= 2 * kRadius; ++i) sum += padded_[x + i];
      out[x] = sum;
    }
    for (int x = 0; x < width; ++x) out[x] /= inside(x, width);
  }

  mean.resize(source.size());
  sums_.assign(width, 0);
  const auto add = [&](int y, float sign) {
    if (y < 0 || y >= height) return;
    const float* row = &rows_[size_t(y) * width];
    for (int x = 0; x < width; ++x) sums_[x] += sign * row[x];
  };
  // `sums_` holds a running sum for each column. The first rows are put in here; after that each
  // step adds one row and drops one. At y = 5 row 9 comes and row 0 goes, which leaves rows 1 to
  // 9.
  for (int y = 0; y < kRadius; ++y) add(y, 1);
  for (int y = 0; y < height; ++y) {
    add(y + kRadius, 1);
    add(y - kRadius - 1, -1);
    const float share = 1 / inside(y, height);
    for (int x = 0; x < width; ++x) mean[size_t(y) * width + x] = sums_[x] * share;
  }
}

void GuidedUpsampler::widen(const float* slope, const float* offset, int lw, int width, Plane& out) const {
  for (int x = 0; x < width; ++x) {
    const int left = column_[x], right = std::min(left + 1, lw - 1);
    out[x] = slope[left] + (slope[right] - slope[left]) * fraction_[x];
    out[width + x] = offset[left] + (offset[right] - offset[left]) * fraction_[x];
  }
}

void GuidedUpsampler::upsample(const uint8_t* lowMask, const uint8_t* lowGuide, int lw, int lh, const uint8_t* guide,
                               int width, int height, uint8_t* out) {
  const size_t size = size_t(lw) * lh;
  for (Plane* plane : {&guide_, &mask_, &product_, &square_}) plane->resize(size);
  for (size_t i = 0; i < size; ++i) {
    guide_[i] = lowGuide[i] / 255.f;
    mask_[i] = lowMask[i] / 255.f;
    product_[i] = guide_[i] * mask_[i];
    square_[i] = guide_[i] * guide_[i];
  }
  boxMean(guide_, meanGuide_, lw, lh);
  boxMean(mask_, meanMask_, lw, lh);
  boxMean(product_, meanProduct_, lw, lh);
  boxMean(square_, meanSquare_, lw, lh);

  // mask = slope x guide + offset, the best fit in each neighbourhood
  Plane &slope = product_, &offset = square_;
  // The coefficients overwrite the products, whose means are already taken. In a flat
  // neighbourhood variance and covariance are 0, so kSmoothness prevents a division by zero, the
  // slope is 0 and the offset is the mean mask. With both at 0.25 the slope is 0.25 / 0.252, about
  // 0.99.
  for (size_t i = 0; i < size; ++i) {
    slope[i] = (meanProduct_[i] - meanMask_[i] * meanGuide_[i]) /
               (meanSquare_[i] - meanGuide_[i] * meanGuide_[i] + kSmoothness);
    offset[i] = meanMask_[i] - meanGuide_[i] * slope[i];
  }
  // The old means are used up, too, and give their memory to the averaged coefficients.
  Plane &meanSlope = meanProduct_, &meanOffset = meanSquare_;
  boxMean(slope, meanSlope, lw, lh);
  boxMean(offset, meanOffset, lw, lh);

  column_.resize(width);
  fraction_.resize(width);
  // Steps in 16.16 fixed point, so the small sides must stay below 65536. From 256 to 1280 columns
  // the step is 13107: x = 7 falls on column 1 with a fraction of 0.4.
  const uint32_t stepX = (uint32_t(lw) << 16) / width, stepY = (uint32_t(lh) << 16) / height;
  for (int x = 0; x < width; ++x) {
    column_[x] = std::min<int>(stepX * x >> 16, lw - 1);
    fraction_[x] = (stepX * x & 65535) / 65536.f;
  }

  above_.resize(2 * width);
  below_.resize(2 * width);
  const auto widenRow = [&](int row, Plane& wide) {
    // The row below the last one is the last one again.
    const size_t start = size_t(std::min(row, lh - 1)) * lw;
    widen(&meanSlope[start], &meanOffset[start], lw, width, wide);
  };
  int row = -1;  // the one that `above_` holds
  for (int y = 0; y < height; ++y) {
    const int needed = std::min<int>(stepY * y >> 16, lh - 1);
    if (needed != row) {
      // One row further down, the old lower row becomes the upper one and only one new row has to
      // be widened.
      if (row >= 0 && needed == row + 1) {
        above_.swap(below_);
      } else {
        widenRow(needed, above_);
      }
      widenRow(needed + 1, below_);
      row = needed;
    }
    const float fy = (stepY * y & 65535) / 65536.f;
    applyRow(above_.data(), below_.data(), fy, guide + size_t(y) * width, width, out + size_t(y) * width);
  }
}

}  // namespace bg_engine
