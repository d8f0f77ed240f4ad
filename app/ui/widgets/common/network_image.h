// Pictures from the network and from memory, decoded away from the main thread.
#pragma once

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/async/task.h"

namespace app {

using Picture = std::shared_ptr<GdkPixbuf>;  ///< null: there is none, or it cannot be read

Task<Picture> decodePicture(std::vector<std::uint8_t> bytes);

/// Loaded once for all who show it, and kept for a while.
Task<Picture> loadNetworkImage(std::string url);

}  // namespace app
