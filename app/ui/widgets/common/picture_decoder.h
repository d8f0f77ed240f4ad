// Where every picture from outside is decoded: common raster formats of up to 64 megapixels, on two threads that do
// nothing else.
#pragma once

#include "ui/widgets/common/network_image.h"

namespace app {

/// Like decodePicture(). If there is an `asker` and it is gone before its turn comes, the result is null.
Task<Picture> decodePictureFor(Lifetime::Flag asker, std::string file, int largestSide);
/// The same, from an address.
Task<Picture> fetchPictureFor(Lifetime::Flag asker, std::string url, int largestSide);

}  // namespace app
