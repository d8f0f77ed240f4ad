#include <gtest/gtest.h>
#include <libsoup/soup.h>

#include "config/env_config.h"
#include "services/connectivity.h"
#include "services/reachability_service.h"
#include "support/await.h"

namespace app {
namespace {

/// A service that answers every request with the same status and body, or not at all.
class Service {
 public:
  Service() : server_(soup_server_new(nullptr, nullptr)) {
    soup_server_add_handler(server_, nullptr, answer, this, nullptr);
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
    GSList* addresses = soup_server_get_uris(server_);
    port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    g_slist_free_full(addresses, GDestroyNotify(g_uri_unref));
  }
  ~Service() { g_object_unref(server_); }

  int port = 0, status = 200;
  std::string body;
  std::string path, authorization;

 private:
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer data) {
    auto* self = static_cast<Service*>(data);
    self->path = path;
    if (!self->status) return soup_server_message_pause(message);
    soup_server_message_set_status(message, self->status, nullptr);
    soup_server_message_set_response(message, "application/json", SOUP_MEMORY_COPY, self->body.data(),
                                     self->body.size());
  }
  SoupServer* server_;
};

TEST(Reachability, NeedsTheServicesOwnAnswer) {
  Service service;
  ReachabilityService reachability("http://127.0.0.1:" + std::to_string(service.port) + "/api");
  const struct {
    int status;
    const char* body;
    bool reachable;
  } cases[] = {
      {200, R"({"serverTime":0})", true},
      {200, "{}", false},
      {200, "[]", false},
      {200, "", false},
      {200, "<html>Sign in</html>", false},
      {503, R"({"serverTime":0})", false},
  };
  for (const auto& [status, body, reachable] : cases) {
    service.status = status;
    service.body = body;
    EXPECT_EQ(await(reachability.isBackendReachable()), reachable) << status << body;
  }
  EXPECT_EQ(service.path, "/api/public/config");

  service.status = 0;
  const gint64 start = g_get_monotonic_time();
  EXPECT_FALSE(await(reachability.isBackendReachable()));
  EXPECT_NEAR(double(g_get_monotonic_time() - start) / G_USEC_PER_SEC, 3, 0.5);
}

TEST(Connectivity, IsAboutTheServicesOwnHost) {
  const ConnectivityNotifier here("http://127.0.0.1:1/api"), nowhere("https://nowhere.invalid/api");
  EXPECT_TRUE(waitFor([&] { return here.state() == Connectivity::online; }));
  EXPECT_TRUE(waitFor([&] { return nowhere.state() == Connectivity::offline; }));
}

}  // namespace
}  // namespace app
