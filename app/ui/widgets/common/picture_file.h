// Pictures that somebody chose on this computer.
#pragma once

#include "ui/widgets/common/network_image.h"

namespace app {

/// Like decodePicture(). Null if the file is no picture, or can't be read.
Task<Picture> readPicture(std::string file, int largestSide);

}  // namespace app
