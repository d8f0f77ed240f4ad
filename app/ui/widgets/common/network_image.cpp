#include "ui/widgets/common/network_image.h"

#include <list>
#include <map>

#include "core/network/http_client.h"

namespace app {

namespace {

constexpr std::size_t kKept = 200;

Picture decode(const void* data, gsize size) {
  GInputStream* stream = g_memory_input_stream_new_from_data(data, gssize(size), nullptr);
  GdkPixbuf* raw = gdk_pixbuf_new_from_stream(stream, nullptr, nullptr);
  g_object_unref(stream);
  if (!raw) return nullptr;
  GdkPixbuf* upright = gdk_pixbuf_apply_embedded_orientation(raw);
  g_object_unref(raw);
  return {upright, g_object_unref};
}

Task<Picture> load(std::string url) {
  static const auto http =
      std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = "", .log = false});
  const auto reply = co_await http->send({.path = std::move(url)});
  if (!reply) co_return nullptr;
  co_return co_await inBackground(
      [&data = reply->data] { return decode(data.data(), data.size()); });
}

}  // namespace

Task<Picture> decodePicture(std::vector<std::uint8_t> bytes) {
  co_return co_await inBackground(
      [bytes = std::move(bytes)] { return decode(bytes.data(), bytes.size()); });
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
