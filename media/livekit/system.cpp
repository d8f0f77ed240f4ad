#include "media/livekit/system.h"

#include <dlfcn.h>
#include <libsoup/soup.h>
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

#include "toolkit/async/gio.h"

using namespace std::chrono_literals;

extern "C" void livekit_ffi_dispose();

namespace media::core {
namespace {

std::atomic<const char*> server = nullptr;
std::string token;  // main thread
std::atomic<int> offline = 0;
std::atomic<BeforeConnecting*> before = nullptr;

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
  std::error_code failure;  // when too many files are open
  for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", failure)) {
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

enum class Answer { none, no, yes };

/// Whether the media server would let us in. A connection alone says little, as a load balancer always takes one. Each
/// try begins anew: the system repeats an unanswered one after ever longer pauses, and so would miss when the network
/// is back. Unless a LiveKit server is told what kind of client asks, it guesses: one that has just started needs up to
/// two seconds for that.
app::Task<Answer> knock() {
  const std::shared_ptr<SoupSession> session(soup_session_new_with_options("timeout", 2, nullptr), g_object_unref);
  const std::string address = std::string(server) + "/rtc/validate?sdk=cpp";
  const std::shared_ptr<SoupMessage> message(soup_message_new("GET", address.c_str()), g_object_unref);
  soup_message_headers_append(soup_message_get_request_headers(message.get()), "Authorization",
                              ("Bearer " + token).c_str());
  const auto sent = co_await app::gioCall([&](GAsyncReadyCallback done, gpointer data) {
    soup_session_send_async(session.get(), message.get(), G_PRIORITY_DEFAULT, nullptr, done, data);
  });
  g_autoptr(GError) error = nullptr;
  g_autoptr(GInputStream) reply = soup_session_send_finish(session.get(), sent.get(), &error);
  if (reply) {
    const int status = soup_message_get_status(message.get());
    co_return status < 502 || status > 504 ? Answer::yes : Answer::no;
  }
  const auto is = [&](int code) { return g_error_matches(error, G_IO_ERROR, code); };
  // A busy server, or a full line. The core has more patience, and longer pauses.
  const bool isSlow = is(G_IO_ERROR_TIMED_OUT) && soup_message_get_remote_address(message.get());
  const bool isSilent = error->domain == G_RESOLVER_ERROR || is(G_IO_ERROR_TIMED_OUT) ||
                        is(G_IO_ERROR_NETWORK_UNREACHABLE) || is(G_IO_ERROR_HOST_UNREACHABLE);
  // Whom the core trusts, it decides for itself.
  co_return isSlow || error->domain == G_TLS_ERROR ? Answer::yes : isSilent ? Answer::none : Answer::no;
}

/// On a thread of the core: until everything is done that has to be done before it connects anew.
void waitBefore() {
  while (const auto* const waiting = before.load()) {
    auto* promise = new std::promise<void>;
    const auto done = promise->get_future();
    const auto start = [](gpointer given) {
      const std::unique_ptr<std::promise<void>> promise(static_cast<std::promise<void>*>(given));
      if (auto* now = before.load()) app::spawn(now->prepare(std::move(*promise)));
      return G_SOURCE_REMOVE;
    };
    g_idle_add_full(G_PRIORITY_DEFAULT, start, promise, nullptr);
    while (before == waiting && done.wait_for(50ms) != std::future_status::ready) {
    }
    if (before == waiting) return;  // otherwise the user has left meanwhile
  }
}

/// How many threads the core gets. While one waits, another must go on, also with one processor.
constexpr std::string_view kThreads = "TOKIO_WORKER_THREADS";
const char* threads() {
  return g_intern_string(std::to_string(std::max(2u, std::thread::hardware_concurrency())).c_str());
}

/// The proxy that the desktop names, as for everything else that the client asks for. Empty: none.
const char* proxy() {
  g_auto(GStrv) ways = g_proxy_resolver_lookup(g_proxy_resolver_get_default(), server, nullptr, nullptr);
  return ways && g_str_has_prefix(*ways, "http://") ? g_intern_string(*ways) : "";
}

}  // namespace

void setServer(const std::string& url, std::string withToken) {
  server = g_intern_string((url.starts_with("ws") ? "http" + url.substr(2) : url).c_str());
  token = std::move(withToken);
  before = nullptr;
}

void Impatience::endSilent() {
  core::endSilent(12'000);  // a server that is there answers every ten seconds at least
  next_.start(1s, [this] { endSilent(); });
}

BeforeConnecting::BeforeConnecting(std::function<app::Task<void>()> task) : task_(std::move(task)) { before = this; }
BeforeConnecting::~BeforeConnecting() {
  auto* mine = this;
  before.compare_exchange_strong(mine, nullptr);
}

// When a media server is started anew, everybody who was in its meetings stands at the door. So the pauses grow, and
// are different for each. Where nobody answers there is no network, so nobody is disturbed.
app::Task<void> BeforeConnecting::prepare(std::promise<void> done) {
  int pause = 0;
  for (Answer answer; (answer = co_await knock()) != Answer::yes;) {
    pause = answer == Answer::no ? std::clamp(pause * 8 / 5, 200, 4000) : 200;
    co_await app::sleepFor(std::chrono::milliseconds(g_random_int_range(pause / 2, pause * 3 / 2)));
  }
  const auto task = task_;
  co_await task();
  done.set_value();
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
// one of its threads, which then has to wait.
char* getenv(const char* name) noexcept {
  static const auto next = original<decltype(getenv)>("getenv");
  const std::string_view names[] = {"http_proxy", "https_proxy", "HTTP_PROXY", "HTTPS_PROXY", kThreads};
  if (!std::ranges::count(names, name) || !isCore(__builtin_return_address(0))) return next(name);
  if (name == kThreads) return const_cast<char*>(threads());
  if (!server) return next(name);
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
