// How loud the parts of a sound are, from the lowest to the highest: for a meter with bars.
#pragma once

#include <array>

#include "media/tracks.h"

namespace media {

class Levels {
 public:
  static constexpr int kBars = 7;
  using Bars = std::array<double, kBars>;  // from 0, which nobody hears, to 1

  /// Takes the next piece. The bars rise at once and fall slowly.
  const Bars& add(const Piece& piece);

 private:
  std::array<double, kBars + 1> smooth_{};  // without whatever is higher than each limit
  Bars bars_{};
};

}  // namespace media
