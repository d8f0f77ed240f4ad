// QR codes in a picture.
#pragma once

#include <string>
#include <vector>

#include "media/tracks.h"

namespace media {

/// The texts of all codes in the picture. Takes some 10 ms; any thread.
std::vector<std::string> codesIn(const Frame& frame);

}  // namespace media
