// Joins pieces of sound that don't continue each other.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "media/tracks.h"

namespace media {

inline int16_t clip(float value) { return static_cast<int16_t>(std::clamp(value, -32768.f, 32767.f)); }

/// Lets the step between two such pieces fade away over one piece, instead of clicking.
class Joint {
 public:
  void cut() { cut_ = true; }  // the next piece doesn't continue the last one
  void apply(Piece& piece) {
    if (std::exchange(cut_, false)) {
      const float step = last_ - piece[0], turn = std::numbers::pi_v<float> / piece.size();
      for (size_t i = 0; i < piece.size(); ++i) piece[i] = clip(piece[i] + step * (1 + std::cos(turn * i)) / 2);
    }
    last_ = piece.back();
  }

 private:
  bool cut_ = false;
  int last_ = 0;
};

}  // namespace media
