/*
 * Checks two judgements about the network: whether the service itself answers, and whether its
 * host can be looked up. For the first, a small local server gives prepared answers. For the
 * second, a resolver of the tests' own replaces the default one and answers, fails or keeps silent
 * as its global switches say. Those switches outlast a test, so each test sets the ones it depends
 * on.
 */
#include <gtest/gtest.h>
#include <libsoup/soup.h>

#include "services/connectivity.h"
#include "services/reachability_service.h"
#include "support/await.h"

namespace app {
namespace {

/// A service that answers every request with the same status and body, or not at all.
class Service {
 public:
  // Port 0 lets the system pick a free one, which is then read back from the server's address. The
  // handler has no path and so gets every request.
  Service() : server_(soup_server_new(nullptr, nullptr)) {
    soup_server_add_handler(server_, nullptr, answer, this, nullptr);
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
    GSList* addresses = soup_server_get_uris(server_);
    port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    g_slist_free_full(addresses, GDestroyNotify(g_uri_unref));
  }
  ~Service() { g_object_unref(server_); }

  // A status of 0 means that a request is accepted and never answered.
  int port = 0, status = 200;
  std::string body;
  std::string path, authorization;

 private:
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer data) {
    auto* self = static_cast<Service*>(data);
    self->path = path;
    // A paused message stays open, so the client sees a connection without an answer and not a
    // refused one.
    if (!self->status) return soup_server_message_pause(message);
    soup_server_message_set_status(message, self->status, nullptr);
    soup_server_message_set_response(message, "application/json", SOUP_MEMORY_COPY, self->body.data(),
                                     self->body.size());
  }
  SoupServer* server_;
};

// A status of 200 is not enough, as the sign-in page of a public network has that too. The body
// must carry serverTime, and with 503 even that does not count.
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
  const double seconds = double(g_get_monotonic_time() - start) / G_USEC_PER_SEC;
  // The silent service must be given up after about three seconds: not much sooner, which would
  // fail slow networks, and in any case before six.
  EXPECT_GT(seconds, 2.9);
  EXPECT_LT(seconds, 6);
}

/// Looks up no name until it can.
struct Names {
  // GObject needs the parent at the beginning of the instance, and likewise of the class below.
  GResolver parent;
};
struct NamesClass {
  GResolverClass parent;
};
G_DEFINE_TYPE(Names, names, G_TYPE_RESOLVER)
bool canLookUp = false, isSlow = false;
GTask* late = nullptr;  // an answer that is still to come

// Ends a lookup with an error and gives up the reference that g_task_new() gave. A task must come
// here once at most.
void fail(GTask* task) {
  g_task_return_new_error(task, G_RESOLVER_ERROR, G_RESOLVER_ERROR_TEMPORARY_FAILURE, "No answer");
  g_object_unref(task);
}

void names_init(Names*) {}
void names_class_init(NamesClass* type) {
  type->parent.lookup_by_name_with_flags_async = [](GResolver* self, const char*, GResolverNameLookupFlags,
                                                    GCancellable*, GAsyncReadyCallback done, gpointer data) {
    GTask* task = g_task_new(self, nullptr, done, data);
    if (isSlow) {
      // Kept with its reference and without an answer, so that a test can let it fail later.
      late = task;
    } else if (canLookUp) {
      g_task_return_pointer(task, g_list_prepend(nullptr, g_inet_address_new_from_string("127.0.0.1")), nullptr);
      g_object_unref(task);
    } else {
      fail(task);
    }
  };
  // Passes the list or the error on from the task. The list then belongs to the caller.
  type->parent.lookup_by_name_with_flags_finish = [](GResolver*, GAsyncResult* result, GError** error) {
    return static_cast<GList*>(g_task_propagate_pointer(G_TASK(result), error));
  };
}

struct Connectivities : testing::Test {
  Connectivities() { g_resolver_set_default(names); }
  ~Connectivities() override {
    g_resolver_set_default(usual);
    g_object_unref(names);
    g_object_unref(usual);
  }
  // Members are set up before the constructor's body runs, so this is still the usual resolver.
  // The call gives a reference, which the destructor returns after putting the resolver back.
  GResolver* const usual = g_resolver_get_default();
  GResolver* const names = G_RESOLVER(g_object_new(names_get_type(), nullptr));
};

TEST_F(Connectivities, ComeBackAlsoWhenNoNetworkHasChanged) {
  canLookUp = false;
  // Asks again after 20 milliseconds. No change of network is signalled, so only asking again can
  // bring it back online.
  const ConnectivityNotifier service("https://meet.example/api", std::chrono::milliseconds(20));
  EXPECT_TRUE(waitFor([&] { return service.state() == Connectivity::offline; }));
  canLookUp = true;
  EXPECT_TRUE(waitFor([&] { return service.state() == Connectivity::online; }));
}

TEST_F(Connectivities, ForgetWhatWasAskedOfAFormerNetwork) {
  isSlow = true;
  const ConnectivityNotifier service("https://meet.example/api");
  ASSERT_TRUE(waitFor([] { return late != nullptr; }));
  isSlow = false, canLookUp = true;
  // Makes the notifier ask anew while its first question is still open. The second one is answered
  // at once.
  g_signal_emit_by_name(g_network_monitor_get_default(), "network-changed", TRUE);
  ASSERT_TRUE(waitFor([&] { return service.state() == Connectivity::online; }));
  // The first answer comes last and is a failure. It belongs to the former network and must not
  // overturn the newer state.
  fail(late);
  EXPECT_FALSE(waitFor([&] { return service.state() != Connectivity::online; }, std::chrono::milliseconds(200)));
}

TEST(Connectivity, IsAboutTheServicesOwnHost) {
  // The first host is an address, so there is nothing to look up, and it counts as online although
  // normally nothing listens on port 1. Names under .invalid are reserved and never resolve.
  const ConnectivityNotifier here("http://127.0.0.1:1/api"), nowhere("https://nowhere.invalid/api");
  EXPECT_TRUE(waitFor([&] { return here.state() == Connectivity::online; }));
  EXPECT_TRUE(waitFor([&] { return nowhere.state() == Connectivity::offline; }));
}

}  // namespace
}  // namespace app
