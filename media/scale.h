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

/// Fills `to`, smoothly. Most of what a meeting's page costs is decoding; this comes next, for
/// every picture of everybody.
void scale(const Planes& from, FrameBuffer& to);

}  // namespace media
