// What can be learned about a picture's file without decoding it. Decoding even a small file may take more memory or
// time than there is.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace app {

struct StillPicture {
  const char* format;  ///< as GdkPixbuf calls it
  double pixels;
  std::string file;  ///< only the first frame of an animation, and no compressed texts
};

/// Only for PNG, JPEG, GIF, WebP and BMP, whatever type the file is said to have.
std::optional<StillPicture> stillPictureIn(std::string_view file);

}  // namespace app
