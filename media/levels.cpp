#include "media/levels.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace media {

const Levels::Bars& Levels::add(const Piece& piece) {
  constexpr double kLowest = 90, kSilent = -62, kLoud = -22;  // Hz; dB
  Bars energy{};
  for (const double sample : piece) {
    double below = 0;
    for (int i = 0; i <= kBars; ++i) {  // each limit is an octave above the one before
      const double share = 1 - std::exp(-2 * std::numbers::pi * kLowest * (1 << i) / kSampleRate);
      smooth_[i] += share * (sample / 32768 - smooth_[i]);
      if (i) energy[i - 1] += (smooth_[i] - below) * (smooth_[i] - below);
      below = smooth_[i];
    }
  }
  for (int i = 0; i < kBars; ++i) {
    const double decibels = 10 * std::log10(energy[i] / piece.size() + 1e-12);
    bars_[i] = std::max(std::clamp((decibels - kSilent) / (kLoud - kSilent), 0., 1.), bars_[i] - 0.04);
  }
  return bars_;
}

}  // namespace media
