// Enlarges a small mask so that its edges follow the edges of the full picture.
#pragma once

#include <cstdint>
#include <vector>

namespace bg_engine {

/// A guided filter: around every pixel the mask is taken as a linear function of the brightness.
/// That function is found in the small picture and applied to the full one. One thread at a time.
class GuidedUpsampler {
 public:
  /// `low_guide` is the small picture's brightness, `guide` the full one's; `out` has the full
  /// size.
  void Upsample(const uint8_t* low_mask, const uint8_t* low_guide, int lw, int lh, const uint8_t* guide, int width,
                int height, uint8_t* out);

 private:
  using Plane = std::vector<float>;

  void BoxMean(const Plane& source, Plane& mean, int width, int height);
  // One row of the coefficients at the full width.
  void Widen(const float* slope, const float* offset, int lw, int width, Plane& out) const;

  Plane guide_, mask_, product_, square_;
  Plane mean_guide_, mean_mask_, mean_product_, mean_square_;
  Plane rows_, padded_, sums_;
  std::vector<int> column_;
  Plane fraction_, above_, below_;
};

}  // namespace bg_engine
