#include "ui/widgets/common/network_image.h"

#include <libsoup/soup.h>

#include <list>
#include <map>

namespace app {

namespace {

constexpr std::size_t kKept = 200;
constexpr gsize kLargest = 20 << 20;

Picture decode(const void* data, gsize size) {
  GInputStream* stream = g_memory_input_stream_new_from_data(data, gssize(size), nullptr);
  GdkPixbuf* raw = gdk_pixbuf_new_from_stream(stream, nullptr, nullptr);
  g_object_unref(stream);
  if (!raw) return nullptr;
  GdkPixbuf* upright = gdk_pixbuf_apply_embedded_orientation(raw);
  g_object_unref(raw);
  return {upright, g_object_unref};
}

/// One picture on its way or here. Failures are not kept: the next one who asks tries again.
Task<Picture> load(std::string url) {
  static SoupSession* session = soup_session_new_with_options("timeout", 15, "idle-timeout", 30, nullptr);
  SoupMessage* message = soup_message_new("GET", url.c_str());
  if (!message) co_return nullptr;
  const Completer<std::shared_ptr<GBytes>> done;
  soup_session_send_and_read_async(
      session, message, G_PRIORITY_LOW, nullptr,
      [](GObject* session, GAsyncResult* result, gpointer data) {
        const std::unique_ptr<Completer<std::shared_ptr<GBytes>>> done(static_cast<Completer<std::shared_ptr<GBytes>>*>(data));
        GBytes* bytes = soup_session_send_and_read_finish(SOUP_SESSION(session), result, nullptr);
        done->complete(bytes, [](GBytes* bytes) { g_bytes_unref(bytes); });
      },
      new Completer(done));
  const auto bytes = co_await done.future();
  const bool found = soup_message_get_status(message) == SOUP_STATUS_OK;
  g_object_unref(message);
  if (!found || !bytes || g_bytes_get_size(bytes.get()) > kLargest) co_return nullptr;
  co_return co_await inBackground([bytes] {
    gsize size = 0;
    const void* data = g_bytes_get_data(bytes.get(), &size);
    return decode(data, size);
  });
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
  if (!picture) {
    pictures.erase(url);
    order.remove(url);
  }
  co_return picture;
}

}  // namespace app
