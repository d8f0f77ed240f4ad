// Pictures that somebody chose on this computer.
#pragma once

#include "ui/widgets/common/network_image.h"

namespace app {

/// As decodePicture(). Null if it is none, or can't be read.
Task<Picture> readPicture(std::string file, int largestSide);

}  // namespace app
