// Enlarges a small mask so that its edges follow the edges of the full picture.
#pragma once

#include <cstdint>
#include <vector>

namespace bg_engine {

/// A guided filter: around every pixel the mask is taken as a linear function of the brightness.
/// That function is found in the small picture and applied to the full one. One thread at a time.
class GuidedUpsampler {
 public:
  /// `lowGuide` is the small picture's brightness, `guide` the full one's; `out` has the full
  /// size.
  void upsample(const uint8_t* lowMask, const uint8_t* lowGuide, int lw, int lh, const uint8_t* guide, int width,
                int height, uint8_t* out);

 private:
  using Plane = std::vector<float>;

  void boxMean(const Plane& source, Plane& mean, int width, int height);
  // One row of the coefficients at the full width.
  void widen(const float* slope, const float* offset, int lw, int width, Plane& out) const;

  Plane guide_, mask_, product_, square_;
  Plane meanGuide_, meanMask_, meanProduct_, meanSquare_;
  Plane rows_, padded_, sums_;
  std::vector<int> column_;
  Plane fraction_, above_, below_;
};

}  // namespace bg_engine
