#include "media/capture/desktop_share.h"

#include <fmt/format.h>
#include <gio/gunixfdlist.h>

#include <algorithm>
#include <utility>

#include "toolkit/async/gio.h"

// Xlib has macros for everything.
#include <X11/extensions/Xrandr.h>

using namespace std::chrono_literals;

namespace media {
namespace {

using Reason = DeviceError::Reason;

constexpr char kPortal[] = "org.freedesktop.portal.Desktop";
constexpr char kPath[] = "/org/freedesktop/portal/desktop";
constexpr char kScreenCast[] = "org.freedesktop.portal.ScreenCast";
constexpr unsigned kScreens = 1, kWindows = 2;
constexpr unsigned kNoPointer = 1, kPointerInPicture = 2;

app::Task<void> arrival(app::Future<void> of) { co_await of; }

}  // namespace

// Only the display itself knows: the environment tells of the user's session, and a program in it
// may still run on an ordinary X11 display, as tests do.
static bool findXWayland() {
  Display* const display = XOpenDisplay(nullptr);
  if (!display) return false;
  int code;
  bool found = XQueryExtension(display, "XWAYLAND", &code, &code, &code);  // since 23.1
  int count = 0;
  XRRMonitorInfo* monitors = XRRGetMonitors(display, DefaultRootWindow(display), True, &count);
  for (int i = 0; i < count; ++i) {  // before
    char* name = XGetAtomName(display, monitors[i].name);
    found |= g_str_has_prefix(name, "XWAYLAND");
    XFree(name);
  }
  if (monitors) XRRFreeMonitors(monitors);
  XCloseDisplay(display);
  return found;
}

// Found out once, before anything is shown: while something is shown, nobody may connect to the display.
bool isXWayland() {
  static const bool found = findXWayland();
  return found;
}

DesktopShare::DesktopShare(std::shared_ptr<VideoTrack> to, std::function<void(const DeviceError&)> ended)
    : track_(std::move(to)), ended_(std::move(ended)) {}

DesktopShare::~DesktopShare() {
  if (!bus_) return;
  g_dbus_connection_signal_unsubscribe(bus_, portal_);
  g_dbus_connection_signal_unsubscribe(bus_, owner_);
  const auto close = [this](const std::string& path, const char* interface) {
    g_dbus_connection_call(bus_, kPortal, path.c_str(), interface, "Close", nullptr, nullptr,
                           G_DBUS_CALL_FLAGS_NO_AUTO_START, -1, nullptr, nullptr, nullptr);
  };
  if (answer_) close(request_, "org.freedesktop.portal.Request");
  if (!session_.empty()) close(session_, "org.freedesktop.portal.Session");
  g_object_unref(bus_);
}

app::Task<bool> DesktopShare::pick(unsigned long parent) {
  const auto connected = co_await app::gioCall(
      [](GAsyncReadyCallback done, gpointer data) { g_bus_get(G_BUS_TYPE_SESSION, nullptr, done, data); });
  bus_ = g_bus_get_finish(connected.get(), nullptr);
  if (!bus_) throw DeviceError(Reason::failed, "there is no session bus");

  // Before the first request: an answer may come sooner than the call returns.
  const auto heard = [](GDBusConnection*, const char*, const char* path, const char*, const char* name,
                        GVariant* values,
                        gpointer self) { static_cast<DesktopShare*>(self)->onSignal(name, path, values); };
  portal_ = g_dbus_connection_signal_subscribe(bus_, kPortal, nullptr, nullptr, nullptr, nullptr,
                                               G_DBUS_SIGNAL_FLAGS_NONE, heard, this, nullptr);
  owner_ = g_dbus_connection_signal_subscribe(bus_, "org.freedesktop.DBus", nullptr, "NameOwnerChanged", nullptr,
                                              kPortal, G_DBUS_SIGNAL_FLAGS_NONE, heard, this, nullptr);

  // The portal refuses requests for more than it has.
  const auto has = co_await call("org.freedesktop.DBus.Properties", "GetAll", g_variant_new("(s)", kScreenCast));
  const Variant properties(g_variant_get_child_value(has.get(), 0), g_variant_unref);
  unsigned types = 0, pointer = 0;
  g_variant_lookup(properties.get(), "AvailableSourceTypes", "u", &types);
  g_variant_lookup(properties.get(), "AvailableCursorModes", "u", &pointer);
  types &= kScreens | kWindows;
  pointer = pointer & kPointerInPicture ? kPointerInPicture : kNoPointer;

  const auto created = co_await ask("CreateSession", [](const char* token) {
    return g_variant_new_parsed("({'handle_token': <%s>, 'session_handle_token': <%s>},)", token, token);
  });
  const char* session = "";  // a string, though it is a path
  if (created) g_variant_lookup(created.get(), "session_handle", "&s", &session);
  if (!g_variant_is_object_path(session)) throw DeviceError(Reason::failed, "no session came");
  session_ = session;
  const auto selected = co_await ask("SelectSources", [&](const char* token) {
    return g_variant_new_parsed("(%o, {'handle_token': <%s>, 'types': <%u>, 'cursor_mode': <%u>})", session_.c_str(),
                                token, types, pointer);
  });
  if (!selected) co_return false;  // some desktops ask the user here, most at the next step
  const std::string window = parent ? fmt::format("x11:{:x}", parent) : "";
  const auto started = co_await ask("Start", [&](const char* token) {
    return g_variant_new_parsed("(%o, %s, {'handle_token': <%s>})", session_.c_str(), window.c_str(), token);
  });
  GVariantIter* streams = nullptr;
  if (!started || !g_variant_lookup(started.get(), "streams", "a(ua{sv})", &streams)) co_return false;
  const bool picked = g_variant_iter_next(streams, "(ua{sv})", &node_, nullptr);
  g_variant_iter_free(streams);
  co_return picked;
}

app::Task<void> DesktopShare::show() {
  int fd = -1;
  co_await call(kScreenCast, "OpenPipeWireRemote", g_variant_new_parsed("(%o, @a{sv} {})", session_.c_str()), &fd);
  const app::Completer<void> first, over;
  stream_ = std::make_unique<DesktopStream>(fd, node_, kFps, track_, first, over);
  if (!co_await app::within(5s, arrival(first.future()))) {
    stream_.reset();
    throw DeviceError(Reason::silent, "the desktop sent no picture in time");
  }
  isOn_ = true;
  app::spawn(endWith(over.future()));
}

app::Task<void> DesktopShare::endWith(app::Future<void> stream) {
  co_await stream;
  onEnd("the desktop sends no more pictures");
}

app::Task<DesktopShare::Variant> DesktopShare::call(const char* interface, const char* method, GVariant* arguments,
                                                    int* fd) {
  const auto result = co_await app::gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_dbus_connection_call_with_unix_fd_list(bus_, kPortal, kPath, interface, method, arguments, nullptr,
                                             G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr, done, data);
  });
  GUnixFDList* files = nullptr;
  GError* error = nullptr;
  GVariant* values = g_dbus_connection_call_with_unix_fd_list_finish(bus_, &files, result.get(), &error);
  if (fd && files) *fd = g_unix_fd_list_get(files, 0, nullptr);
  g_clear_object(&files);
  if (values) co_return Variant(values, g_variant_unref);
  const std::string text = error->message;
  g_error_free(error);
  throw DeviceError(Reason::failed, "this desktop shares no screens: " + text);
}

// What the user or the desktop answers; null: the user said no.
app::Task<DesktopShare::Variant> DesktopShare::ask(const char* method,
                                                   std::function<GVariant*(const char* token)> arguments) {
  static int count = 0;
  const std::string token = fmt::format("share_{}_{}", ++count, g_random_int());
  std::string sender = g_dbus_connection_get_unique_name(bus_) + 1;  // ":1.23", in paths "1_23"
  std::ranges::replace(sender, '.', '_');
  request_ = fmt::format("{}/request/{}/{}", kPath, sender, token);
  const auto answer = answer_.emplace().future();
  co_await call(kScreenCast, method, arguments(token.c_str()));
  co_return co_await answer;
}

void DesktopShare::onSignal(std::string_view name, std::string_view path, GVariant* values) {
  if (name == "Response" && path == request_) {
    const auto answer = std::exchange(answer_, std::nullopt);
    if (!answer) return;
    unsigned refused = 0;
    GVariant* results = nullptr;
    g_variant_get(values, "(u@a{sv})", &refused, &results);
    const Variant owned(results, g_variant_unref);
    if (refused > 1)
      answer->fail(DeviceError(Reason::failed, "the desktop could not share a screen"));
    else
      answer->complete(refused ? nullptr : owned);
  } else if (name == "Closed" && path == session_) {
    onEnd("the share was ended on the desktop");
  } else if (name == "NameOwnerChanged") {
    const char* owner = "";
    g_variant_get_child(values, 2, "&s", &owner);
    if (!*owner) onEnd("the desktop's portal has gone");
  }
}

void DesktopShare::onEnd(const char* reason) {
  const DeviceError error(Reason::gone, reason);
  if (const auto answer = std::exchange(answer_, std::nullopt)) return answer->fail(error);
  if (!std::exchange(isOn_, false)) return;  // "Closed" also follows the user's no
  stream_.reset();
  const auto ended = ended_;  // it may destroy this
  ended(error);
}

}  // namespace media
