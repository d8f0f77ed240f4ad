#include "services/reachability_service.h"

#include <chrono>
#include <nlohmann/json.hpp>

#include "toolkit/async/gio.h"
#include "toolkit/widgets/events.h"

namespace app {

namespace {

constexpr auto kSilence = std::chrono::seconds(3);

bool isPublicConfiguration(GBytes* body) {
  gsize size = 0;
  const auto* text = static_cast<const char*>(g_bytes_get_data(body, &size));
  const auto json = nlohmann::json::parse(text, text + size, nullptr, false);
  return json.is_object() && json.contains("serverTime");
}

}  // namespace

ReachabilityService::ReachabilityService(std::string apiBaseUrl)
    : address_(std::move(apiBaseUrl) + "/public/config") {}

Task<bool> ReachabilityService::isBackendReachable() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const std::string address = address_ + "?_=" + std::to_string(now / std::chrono::milliseconds(1));
  const std::shared_ptr<SoupMessage> message(soup_message_new("GET", address.c_str()),
                                             g_object_unref);
  SoupMessageHeaders* headers = soup_message_get_request_headers(message.get());
  soup_message_headers_append(headers, "Cache-Control", "no-store, no-cache");
  soup_message_headers_append(headers, "Pragma", "no-cache");

  // Every step starts the time anew: finding the host, connecting, the answer's first and last
  // bytes.
  const std::shared_ptr<GCancellable> cancellable(g_cancellable_new(), g_object_unref);
  const auto silence = std::make_shared<Timer>();
  const auto restart = [=] {
    silence->start(kSilence, [=] { g_cancellable_cancel(cancellable.get()); });
  };
  ui::on(message.get(), "network-event", restart);
  ui::on(message.get(), "got-headers", restart);
  restart();
  const auto session = session_;
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    soup_session_send_and_read_async(session.get(), message.get(), G_PRIORITY_DEFAULT,
                                     cancellable.get(), done, data);
  });
  GBytes* body = soup_session_send_and_read_finish(session.get(), result.get(), nullptr);
  const bool reachable = body && soup_message_get_status(message.get()) == SOUP_STATUS_OK &&
                         isPublicConfiguration(body);
  g_clear_pointer(&body, g_bytes_unref);
  co_return reachable;
}

}  // namespace app
