// What can be told of a picture's file without decoding it. A small one may hold more than there is memory or time for.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace app {

struct StillPicture {
  const char* format;  ///< as GdkPixbuf calls it
  double pixels;
  std::string file;  ///< of an animation the first frame, and no texts that would be unpacked
};

/// Only of PNG, JPEG, GIF, WebP and BMP, whatever the file is said to be.
std::optional<StillPicture> stillPictureIn(std::string_view file);

}  // namespace app
