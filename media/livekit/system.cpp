#include "media/livekit/system.h"

#include <dlfcn.h>
#include <gio/gio.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <spawn.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <future>
#include <memory>
#include <string_view>
#include <thread>
#include <utility>

using namespace std::chrono_literals;

extern "C" void livekit_ffi_dispose();

namespace media::core {
namespace {

std::atomic<const char*> server = nullptr;
std::atomic<int> offline = 0;
std::atomic<bool> isAnythingBefore = false;
std::function<app::Task<void>()> before;  // main thread

bool isCore(void* caller) {
  Dl_info core, asking;
  return dladdr(reinterpret_cast<void*>(livekit_ffi_dispose), &core) && dladdr(caller, &asking) &&
         asking.dli_fbase == core.dli_fbase;
}

/// The C library's own.
template <class Function>
Function* original(const char* name) {
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

// After a change of network nothing gets through any more, but the system gives up a connection only after a quarter of
// an hour. The core's connections end when they get no answer for this many milliseconds. This number also tells which
// connections are the core's.
constexpr unsigned kPatience = 10'000;

/// Ends the core's connections that have heard nothing for this many milliseconds.
void endSilent(unsigned silence) {
  for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
    const int descriptor = std::stoi(file.path().filename());
    unsigned patience = 0;
    socklen_t size = sizeof patience;
    if (getsockopt(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &patience, &size) || patience != kPatience) continue;
    tcp_info now{};
    size = sizeof now;
    getsockopt(descriptor, IPPROTO_TCP, TCP_INFO, &now, &size);
    const bool isNew = now.tcpi_state == TCP_SYN_SENT;  // its time would count from the start of the machine
    if ((isNew ? 0 : now.tcpi_last_data_recv) >= silence) shutdown(descriptor, SHUT_RDWR);
  }
}

app::Task<void> doBefore(std::promise<void> done) {
  if (const auto task = before) co_await task();
  done.set_value();
}

/// Whether anybody answers where the core is going to connect. Each try begins anew: the system repeats an unanswered
/// one after ever longer pauses, and so would miss when the network is back.
bool isReachable() {
  const auto client = g_socket_client_new();
  g_socket_client_set_timeout(client, 2);
  const guint16 port = g_str_has_prefix(server, "https") ? 443 : 80;
  GSocketConnection* connection = g_socket_client_connect_to_uri(client, server, port, nullptr, nullptr);
  const bool isThere = connection;
  g_clear_object(&connection);
  g_object_unref(client);
  return isThere;
}

/// On a thread of the core.
void waitBefore() {
  while (isAnythingBefore && !isReachable()) std::this_thread::sleep_for(200ms);
  if (!isAnythingBefore) return;
  auto* promise = new std::promise<void>;
  const auto done = promise->get_future();
  const auto start = [](gpointer given) {
    const std::unique_ptr<std::promise<void>> promise(static_cast<std::promise<void>*>(given));
    app::spawn(doBefore(std::move(*promise)));
    return G_SOURCE_REMOVE;
  };
  g_idle_add_full(G_PRIORITY_DEFAULT, start, promise, nullptr);
  done.wait_for(3s);
}

/// The proxy that the desktop names, as for everything else that the client asks for. Empty: none.
const char* proxy() {
  g_auto(GStrv) ways = g_proxy_resolver_lookup(g_proxy_resolver_get_default(), server, nullptr, nullptr);
  return ways && g_str_has_prefix(*ways, "http://") ? g_intern_string(*ways) : "";
}

}  // namespace

void setServer(const std::string& url) {
  server = g_intern_string((url.starts_with("ws") ? "http" + url.substr(2) : url).c_str());
}

void Impatience::endSilent() {
  core::endSilent(12'000);  // a server that is there answers every ten seconds at least
  next_.start(1s, [this] { endSilent(); });
}

BeforeConnecting::BeforeConnecting(std::function<app::Task<void>()> task) {
  before = std::move(task);
  isAnythingBefore = true;
}
BeforeConnecting::~BeforeConnecting() {
  isAnythingBefore = false;
  before = nullptr;
}

Offline::Offline() {
  ++offline;
  endSilent(0);
}
Offline::~Offline() { --offline; }

}  // namespace media::core

// ---- In place of the C library's

using namespace media::core;

extern "C" {

int connect(int descriptor, const sockaddr* address, socklen_t size) {
  static const auto next = original<decltype(connect)>("connect");
  if (isCore(__builtin_return_address(0))) {
    if (offline) {
      errno = ENETDOWN;
      return -1;
    }
    setsockopt(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &kPatience, sizeof kPatience);
  }
  return next(descriptor, address, size);
}

// The core knows of proxies only by these variables, and nothing of exceptions. It asks each time that it connects, on
// a thread of its own, which may wait.
char* getenv(const char* name) noexcept {
  static const auto next = original<decltype(getenv)>("getenv");
  const std::string_view names[] = {"http_proxy", "https_proxy", "HTTP_PROXY", "HTTPS_PROXY"};
  if (!std::ranges::count(names, name) || !server || !isCore(__builtin_return_address(0))) return next(name);
  waitBefore();
  return const_cast<char*>(proxy());
}

// At every join and every reconnection the core asks two programs for the system's name, and waits for them: 70 ms, and
// more where lsb_release is a script in Python. Told that there are none, it reads /etc/os-release.
int posix_spawnp(pid_t* process, const char* file, const posix_spawn_file_actions_t* actions,
                 const posix_spawnattr_t* attributes, char* const arguments[], char* const environment[]) {
  static const auto next = original<decltype(posix_spawnp)>("posix_spawnp");
  if (isCore(__builtin_return_address(0))) return ENOENT;
  return next(process, file, actions, attributes, arguments, environment);
}

// The core prints what goes wrong, with the server's words, and these may hold a token. So whatever is written straight
// to the standard error output goes the way of all that is logged. (GLib's own log doesn't pass here.)
ssize_t write(int file, const void* data, size_t size) {
  static const auto next = original<decltype(write)>("write");
  if (file != STDERR_FILENO) return next(file, data, size);
  const std::string_view line(static_cast<const char*>(data), size);
  g_message("%.*s", int(line.ends_with('\n') ? size - 1 : size), line.data());
  return ssize_t(size);
}

}  // extern "C"
