// Pictures from the network and from memory, decoded away from the main thread.
#pragma once

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <cairo.h>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/async/task.h"

namespace app {

using Picture = std::shared_ptr<GdkPixbuf>;  ///< null: there is none, or it cannot be read

/// The picture is upright, and made smaller if one of its sides is longer than `largestSide`.
Task<Picture> decodePicture(std::vector<std::uint8_t> bytes, int largestSide = 1024);

/// The same for a picture from the network. It isn't kept.
Task<Picture> fetchPicture(std::string url, int largestSide);

/// Pictures under names that the caller chooses. Those used last are kept, up to so many bytes.
class PictureCache : public Lifetime {
 public:
  explicit PictureCache(std::size_t bytes) : most_(bytes) {}

  /// Loads it once for all who ask. What can't be loaded is tried again by the next one.
  Task<Picture> get(std::string name, std::function<Task<Picture>()> load);

 private:
  struct Entry {
    std::string name;
    Future<Picture> picture;
    std::size_t size = 0;  // in bytes, once it is there
  };
  const std::size_t most_;
  std::size_t size_ = 0;
  std::list<Entry> entries_;  // the one used last is at the end
};

/// Loaded once for all who show it, and kept for a while.
Task<Picture> loadNetworkImage(std::string url);

/// The picture as it covers an area of this size, cut where it has another shape.
std::shared_ptr<cairo_surface_t> coverWith(const Picture& picture, int width, int height);

}  // namespace app
