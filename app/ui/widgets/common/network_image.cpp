#include "ui/widgets/common/network_image.h"

#include <algorithm>
#include <list>
#include <map>

#include "core/network/http_client.h"

namespace app {

namespace {

constexpr std::size_t kKept = 200;
constexpr std::size_t kLargestFile = 10 << 20;
constexpr double kLargestSide = 1024;       // larger ones are scaled down
constexpr double kMostPixels = 50'000'000;  // a small file may hold more than there is memory

Picture decode(const void* data, gsize size) {
  const std::unique_ptr<GdkPixbufLoader, void (*)(gpointer)> loader(gdk_pixbuf_loader_new(), g_object_unref);
  auto limit = +[](GdkPixbufLoader* loader, int width, int height) {
    const double scale = std::min(1., kLargestSide / std::max(width, height));
    const bool isRefused = double(width) * height > kMostPixels;
    gdk_pixbuf_loader_set_size(loader, isRefused ? 0 : std::max(1, int(width * scale)),
                               isRefused ? 0 : std::max(1, int(height * scale)));
  };
  g_signal_connect(loader.get(), "size-prepared", G_CALLBACK(limit), nullptr);
  const bool isRead = gdk_pixbuf_loader_write(loader.get(), static_cast<const guchar*>(data), size, nullptr);
  const bool isWhole = gdk_pixbuf_loader_close(loader.get(), nullptr);
  GdkPixbuf* raw = isRead && isWhole ? gdk_pixbuf_loader_get_pixbuf(loader.get()) : nullptr;
  if (!raw) return nullptr;
  return {gdk_pixbuf_apply_embedded_orientation(raw), g_object_unref};
}

Task<Picture> load(std::string url) {
  static const auto http = std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = "", .log = false});
  const auto reply =
      co_await http->send({.path = std::move(url), .headers = {{"Accept", "image/*"}}, .limit = kLargestFile});
  if (!reply) co_return nullptr;
  co_return co_await inBackground([&data = reply->data] { return decode(data.data(), data.size()); });
}

}  // namespace

Task<Picture> decodePicture(std::vector<std::uint8_t> bytes) {
  co_return co_await inBackground([bytes = std::move(bytes)] { return decode(bytes.data(), bytes.size()); });
}

Task<Picture> loadNetworkImage(std::string url) {
  static std::map<std::string, Future<Picture>> pictures;
  static std::list<std::string> order;  // the oldest first
  auto found = pictures.find(url);
  if (found == pictures.end()) {
    found = pictures.emplace(url, start(load(url))).first;
    order.push_back(url);
    if (order.size() > kKept) {
      pictures.erase(order.front());
      order.pop_front();
    }
  }
  const Picture picture = co_await found->second;
  if (!picture) {  // the next one who asks tries again
    pictures.erase(url);
    order.remove(url);
  }
  co_return picture;
}

}  // namespace app
