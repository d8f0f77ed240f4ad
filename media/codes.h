// QR codes in a picture.
#pragma once

#include <string>
#include <vector>

#include "media/tracks.h"

namespace media {

/// What they say. Takes some 10 ms; any thread.
std::vector<std::string> codesIn(const Frame& frame);

}  // namespace media
