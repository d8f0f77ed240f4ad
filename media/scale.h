// Pictures in another size.
#pragma once

#include "media/tracks.h"

namespace media {

/// Part of a picture, in planar 4:2:0 as a Frame.
struct Planes {
  std::array<const uint8_t*, 3> plane;
  std::array<int, 3> stride;
  int width, height;
};

/// Scales `from` smoothly to the size of `to`. This runs for every picture of everybody; in a meeting only decoding
/// costs more.
void scale(const Planes& from, FrameBuffer& to);

}  // namespace media
