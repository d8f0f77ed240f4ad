#include "ui/widgets/common/network_image.h"

#include <gdk/gdk.h>

#include <algorithm>

#include "core/network/web_client.h"

namespace app {

namespace {

constexpr std::size_t kKept = 32 << 20;
constexpr std::size_t kLargestFile = 40 << 20;
constexpr int kLargestSide = 1024;
constexpr double kMostPixels = 64'000'000;  // a small file may hold more than there is memory

Picture decode(std::string_view data, int largestSide) {
  const std::unique_ptr<GdkPixbufLoader, void (*)(gpointer)> loader(gdk_pixbuf_loader_new(), g_object_unref);
  auto limit = +[](GdkPixbufLoader* loader, int width, int height, gpointer largestSide) {
    const double scale = std::min(1., double(GPOINTER_TO_INT(largestSide)) / std::max(width, height));
    const bool isRefused = double(width) * height > kMostPixels;
    gdk_pixbuf_loader_set_size(loader, isRefused ? 0 : std::max(1, int(width * scale)),
                               isRefused ? 0 : std::max(1, int(height * scale)));
  };
  g_signal_connect(loader.get(), "size-prepared", G_CALLBACK(limit), GINT_TO_POINTER(largestSide));
  const auto* bytes = reinterpret_cast<const guchar*>(data.data());
  const bool isRead = gdk_pixbuf_loader_write(loader.get(), bytes, data.size(), nullptr);
  const bool isWhole = gdk_pixbuf_loader_close(loader.get(), nullptr);
  GdkPixbuf* raw = isRead && isWhole ? gdk_pixbuf_loader_get_pixbuf(loader.get()) : nullptr;
  if (!raw) return nullptr;
  return {gdk_pixbuf_apply_embedded_orientation(raw), g_object_unref};
}

}  // namespace

Task<Picture> decodePicture(std::vector<std::uint8_t> bytes, int largestSide) {
  co_return co_await inBackground([bytes = std::move(bytes), largestSide] {
    return decode({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, largestSide);
  });
}

Task<Picture> fetchPicture(std::string url, int largestSide) {
  const auto reply = co_await webClientProvider()->send(
      {.path = std::move(url), .headers = {{"Accept", "image/*"}}, .limit = kLargestFile});
  if (!reply) co_return nullptr;
  co_return co_await inBackground([&data = reply->data, largestSide] { return decode(data, largestSide); });
}

Task<Picture> PictureCache::get(std::string name, std::function<Task<Picture>()> load) {
  auto entry = std::ranges::find(entries_, name, &Entry::name);
  if (entry == entries_.end()) entry = entries_.insert(entries_.end(), {name, start(load())});
  entries_.splice(entries_.end(), entries_, entry);
  const Picture picture = co_await Future(entry->picture);

  entry = std::ranges::find(entries_, name, &Entry::name);
  if (entry == entries_.end() || entry->size) co_return picture;
  if (!picture) {
    entries_.erase(entry);
    co_return picture;
  }
  size_ += entry->size = gdk_pixbuf_get_byte_length(picture.get());
  for (; size_ > most_ && entries_.size() > 1; entries_.pop_front()) size_ -= entries_.front().size;
  co_return picture;
}

Task<Picture> loadNetworkImage(std::string url) {
  static PictureCache pictures(kKept);
  co_return co_await pictures.get(url, [url] { return fetchPicture(url, kLargestSide); });
}

std::shared_ptr<cairo_surface_t> coverWith(const Picture& picture, int width, int height) {
  const double fullWidth = gdk_pixbuf_get_width(picture.get()), fullHeight = gdk_pixbuf_get_height(picture.get());
  const double scale = std::max(width / fullWidth, height / fullHeight);
  const std::shared_ptr<cairo_surface_t> cover(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height),
                                               cairo_surface_destroy);
  cairo_t* cr = cairo_create(cover.get());
  cairo_translate(cr, (width - fullWidth * scale) / 2, (height - fullHeight * scale) / 2);
  cairo_scale(cr, scale, scale);
  gdk_cairo_set_source_pixbuf(cr, picture.get(), 0, 0);
  cairo_pattern_set_filter(cairo_get_source(cr), CAIRO_FILTER_GOOD);
  cairo_paint(cr);
  cairo_destroy(cr);
  return cover;
}

}  // namespace app
