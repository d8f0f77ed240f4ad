/*
 * Decoding and fetching go to the picture decoder without an asker, so they don't stop when the
 * caller goes away. On top of that, PictureCache keeps one future for each name, so that callers
 * who overlap share a single load. Its list is in order of use and is trimmed from the front by
 * bytes. loadNetworkImage() has one such cache for the whole process, and coverWith() draws a
 * decoded picture into a cairo surface.
 */
#include "ui/widgets/common/network_image.h"

#include <gdk/gdk.h>

#include <algorithm>

#include "ui/widgets/common/picture_decoder.h"

namespace app {

constexpr std::size_t kKept = 32 << 20;
constexpr int kLargestSide = 1024;

Task<Picture> decodePicture(std::vector<std::uint8_t> bytes, int largestSide) {
  return decodePictureFor(nullptr, {bytes.begin(), bytes.end()}, largestSide);
}

Task<Picture> fetchPicture(std::string url, int largestSide) {
  return fetchPictureFor(nullptr, std::move(url), largestSide);
}

Task<Picture> PictureCache::get(std::string name, std::function<Task<Picture>()> load) {
  auto entry = std::ranges::find(entries_, name, &Entry::name);
  if (entry == entries_.end()) entry = entries_.insert(entries_.end(), {name, start(load())});
  entries_.splice(entries_.end(), entries_, entry);
  // The list can change during this wait, so the iterator is stale afterwards and the name is
  // looked up again.
  const Picture picture = co_await Future(entry->picture);

  entry = std::ranges::find(entries_, name, &Entry::name);
  // Of several callers that waited for one load, the first to get here records the size. The
  // others find it set and only return.
  if (entry == entries_.end() || entry->size) co_return picture;
  if (!picture) {
    entries_.erase(entry);
    co_return picture;
  }
  size_ += entry->size = gdk_pixbuf_get_byte_length(picture.get());
  // With a limit of 32 MiB and entries of 20, 10 and 8, the sum of 38 drops the 20 and leaves 18.
  // The last entry stays even if it is too large by itself.
  for (; size_ > most_ && entries_.size() > 1; entries_.pop_front()) size_ -= entries_.front().size;
  co_return picture;
}

Task<Picture> loadNetworkImage(std::string url) {
  static PictureCache pictures(kKept);
  co_return co_await pictures.get(url, [url] { return fetchPicture(url, kLargestSide); });
}

std::shared_ptr<cairo_surface_t> coverWith(const Picture& picture, int width, int height) {
  const double fullWidth = gdk_pixbuf_get_width(picture.get()), fullHeight = gdk_pixbuf_get_height(picture.get());
  // The larger ratio fills both sides. A picture of 200 by 100 in an area of 100 by 100 gets scale
  // 1 and is moved by -50, which cuts 50 off at the left and the right.
  const double scale = std::max(width / fullWidth, height / fullHeight);
  const std::shared_ptr<cairo_surface_t> cover(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height),
                                               cairo_surface_destroy);
  cairo_t* cr = cairo_create(cover.get());
  cairo_translate(cr, (width - fullWidth * scale) / 2, (height - fullHeight * scale) / 2);
  cairo_scale(cr, scale, scale);
  gdk_cairo_set_source_pixbuf(cr, picture.get(), 0, 0);
  cairo_pattern_set_filter(cairo_get_source(cr), CAIRO_FILTER_GOOD);
  cairo_pattern_set_extend(cairo_get_source(cr), CAIRO_EXTEND_PAD);  // else the edges of small pictures fade
  cairo_paint(cr);
  cairo_destroy(cr);
  return cover;
}

}  // namespace app
