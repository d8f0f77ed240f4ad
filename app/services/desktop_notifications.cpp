/*
 * Shows messages through the desktop's notification server and reports clicks on them. A wish is
 * stored under its key and fulfilled in turn, by sending, replacing or closing a message. The
 * number that the server gives to a message is kept under the same key, and the server's signals
 * are matched by that number. A click publishes the key and brings the program's window to the
 * front. Without a bus, wishes are ignored.
 */
#include "services/desktop_notifications.h"

#include <gtk/gtk.h>
#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif
#ifdef GDK_WINDOWING_WAYLAND
#include <gdk/gdkwayland.h>
#endif

#include <algorithm>

#include "config/brand_config.h"
#include "core/utils/assets.h"
#include "l10n/texts.h"
#include "toolkit/async/gio.h"
#include "toolkit/widgets/front.h"
#include "toolkit/widgets/long_text.h"

namespace app {
namespace {

constexpr const char *kServer = "org.freedesktop.Notifications", *kPath = "/org/freedesktop/Notifications";

/// For desktops that send none. While GNOME 43 shows its list of notifications, it heeds no other call to the front.
std::string newActivationToken(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  if (surface && GDK_IS_X11_WINDOW(surface)) {
    // GTK reads the digits after _TIME out of the id as the time of the user's request. The
    // server's present time makes it look recent enough to come to the front.
    const std::string token = "qarn-meeting_TIME" + std::to_string(gdk_x11_get_server_time(surface));
    gdk_x11_display_broadcast_startup_message(gdk_window_get_display(surface), "new", "ID", token.c_str(), "NAME",
                                              BrandConfig::current().appName, "SCREEN", "0", nullptr);
    return token;
  }
#endif
  return "";
}

/// What the click has brought along says that the user has asked for the window.
void bringToFront(GtkWindow* window, std::string activationToken) {
  // Outside X11 this can stay empty; then no id is set, and the window is merely asked to come
  // forward.
  if (activationToken.empty()) activationToken = newActivationToken(window);
#ifdef GDK_WINDOWING_WAYLAND
  GdkDisplay* display = gtk_widget_get_display(GTK_WIDGET(window));
  if (GDK_IS_WAYLAND_DISPLAY(display) && !activationToken.empty())
    gdk_wayland_display_set_startup_notification_id(display, activationToken.c_str());
#endif
  if (!activationToken.empty()) gtk_window_set_startup_id(window, activationToken.c_str());
  ui::bringToFront(window);
}

std::string escaped(const std::string& text) {
  char* markup = g_markup_escape_text(text.c_str(), -1);
  std::string result = markup;
  g_free(markup);
  return result;
}

std::string iconUri() {
  char* uri = g_filename_to_uri(assetFile("app_icon.png").c_str(), nullptr, nullptr);
  std::string result = uri ? uri : "";
  g_free(uri);
  return result;
}

}  // namespace

// The connection is borrowed, and null if there is no program or it isn't on the bus. The
// constructor takes its own reference.
GDBusConnection* DesktopNotifications::programsBus() {
  GApplication* program = g_application_get_default();
  return program ? g_application_get_dbus_connection(program) : nullptr;
}

DesktopNotifications::DesktopNotifications(GDBusConnection* bus) : bus_(bus) {
  if (!bus_) return;
  g_object_ref(bus_);
  const auto signal =
      +[](GDBusConnection*, const char*, const char*, const char*, const char* name, GVariant* arguments,
          gpointer self) { static_cast<DesktopNotifications*>(self)->heed(name, arguments); };
  // No signal name is given, so all signals of this interface arrive, including those about other
  // programs' messages. heed() sorts them out.
  signals_ = g_dbus_connection_signal_subscribe(bus_, kServer, kServer, nullptr, kPath, nullptr,
                                                G_DBUS_SIGNAL_FLAGS_NONE, signal, this, nullptr);
  // Another server gives the same numbers to the messages of other programs.
  const auto gone =
      +[](GDBusConnection*, const char*, gpointer self) { static_cast<DesktopNotifications*>(self)->shown_.clear(); };
  server_ = g_bus_watch_name_on_connection(bus_, kServer, G_BUS_NAME_WATCHER_FLAGS_NONE, nullptr, gone, this, nullptr);
}

DesktopNotifications::~DesktopNotifications() {
  if (!bus_) return;
  for (const auto& [key, id] : shown_)  // nobody will answer a click on it
    g_dbus_connection_call(bus_, kServer, kPath, kServer, "CloseNotification", g_variant_new("(u)", id), nullptr,
                           G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr, nullptr);
  // Both have this object as their data, so they have to end before it does.
  g_dbus_connection_signal_unsubscribe(bus_, signals_);
  g_bus_unwatch_name(server_);
  g_object_unref(bus_);
}

void DesktopNotifications::wish(const std::string& key, Wish wish) {
  if (!bus_) return;
  // A newer wish overwrites one that hasn't had its turn. With two quick wishes for one key, the
  // first turn fulfils the second wish and the second turn finds nothing.
  wishes_[key] = std::move(wish);
  spawn(fulfil(key));
}

Task<void> DesktopNotifications::fulfil(std::string key) {
  // Held until the end of this coroutine, so one wish is dealt with at a time. Otherwise a second
  // message for the same key could be sent before the first one's number is known, and stand
  // beside it instead of replacing it.
  const auto turn = co_await turns_.next();
  const auto found = wishes_.extract(key);
  if (found.empty()) co_return;  // a newer one took its place and its turn
  const Wish wish = std::move(found.mapped());
  const auto former = shown_.find(key);
  // The number is copied before the waits, during which a signal may remove the entry. 0 tells the
  // server that there is nothing to replace.
  const std::uint32_t replaced = former == shown_.end() ? 0 : former->second;
  std::uint32_t id = 0;
  if (wish)
    id = co_await notify(*wish, replaced);
  else if (replaced)
    co_await call("CloseNotification", g_variant_new("(u)", replaced));
  // Erased by key, since the iterator from before the wait may no longer be valid. A number of 0
  // means that nothing was shown, and isn't stored.
  shown_.erase(key);
  if (id) shown_[key] = id;
}

Task<std::uint32_t> DesktopNotifications::notify(Message message, std::uint32_t replaced) {
  // Asked for each message, so a change of server in between is noticed. Without a proper answer
  // nothing is sent.
  const Reply abilities = co_await call("GetCapabilities", nullptr);
  if (!abilities || !g_variant_is_of_type(abilities.get(), G_VARIANT_TYPE("(as)"))) co_return 0;
  const char** names = nullptr;
  g_variant_get(abilities.get(), "(^a&s)", &names);
  const bool readsMarkup = g_strv_contains(names, "body-markup");
  // Only the array is freed: the strings in it belong to the reply.
  g_free(names);

  GVariantBuilder actions, hints;
  g_variant_builder_init(&actions, G_VARIANT_TYPE("as"));
  // Actions come in pairs of id and label. The id default stands for a click on the message
  // itself.
  g_variant_builder_add(&actions, "s", "default");
  g_variant_builder_add(&actions, "s", texts.commonOpen);
  g_variant_builder_init(&hints, G_VARIANT_TYPE("a{sv}"));
  g_variant_builder_add(&hints, "{sv}", "desktop-entry", g_variant_new_string("com.qarn.meeting"));
  message = {ui::inOneLine(message.title), ui::inOneLine(message.text)};  // the desktop has to lay them out, too
  // A server that reads markup would take an ampersand or angle bracket in the text for its own;
  // one that doesn't would show the escapes as they are.
  const std::string text = readsMarkup ? escaped(message.text) : message.text;
  // The -1 leaves it to the server how long the message stays. Building the arguments also uses up
  // both builders, so they need no clearing.
  const Reply reply = co_await call(
      "Notify", g_variant_new("(susssasa{sv}i)", BrandConfig::current().appName, replaced, iconUri().c_str(),
                              message.title.c_str(), text.c_str(), &actions, &hints, -1));
  std::uint32_t id = 0;
  if (reply && g_variant_is_of_type(reply.get(), G_VARIANT_TYPE("(u)"))) g_variant_get(reply.get(), "(u)", &id);
  co_return id;
}

// Gives null if the call fails or has no answer within 5 seconds; callers don't learn which. The
// call takes over freshly made arguments, so nobody has to free them.
Task<DesktopNotifications::Reply> DesktopNotifications::call(const char* method, GVariant* arguments) {
  constexpr int kPatience = 5000;
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_dbus_connection_call(bus_, kServer, kPath, kServer, method, arguments, nullptr, G_DBUS_CALL_FLAGS_NONE, kPatience,
                           nullptr, done, data);
  });
  GVariant* reply = g_dbus_connection_call_finish(bus_, result.get(), nullptr);
  co_return reply ? Reply(reply, g_variant_unref) : nullptr;
}

void DesktopNotifications::heed(const std::string& signal, GVariant* arguments) {
  // Lets through a number followed by one more value of whatever type. The type of the second is
  // checked where it is read.
  if (!g_variant_is_of_type(arguments, G_VARIANT_TYPE("(u*)"))) return;
  std::uint32_t id = 0;
  g_variant_get_child(arguments, 0, "u", &id);
  const auto shown = std::ranges::find(shown_, id, [](const auto& entry) { return entry.second; });
  if (shown == shown_.end()) return;  // another program's
  if (signal == "ActivationToken" && g_variant_is_of_type(arguments, G_VARIANT_TYPE("(us)"))) {
    const char* token = nullptr;
    g_variant_get_child(arguments, 1, "&s", &token);
    // Copied, because the text belongs to the arguments. It waits here for the click that it goes
    // with.
    activationToken_ = token;
  } else if (signal == "ActionInvoked") {
    // A copy, so that the key stays valid even if those who hear of the tap cause the entry to be
    // removed.
    const std::string key = shown->first;
    GApplication* program = g_application_get_default();
    GtkWindow* window = program ? gtk_application_get_active_window(GTK_APPLICATION(program)) : nullptr;
    notificationTapProvider()->set(key);  // first: the mini window, which lies above the others, may end with it
    // The token is taken out as it is used, so a later click can't come with an old one.
    if (window) bringToFront(window, std::exchange(activationToken_, ""));
  } else if (signal == "NotificationClosed") {
    // From now on the number is no longer ours, and the next wish for this key starts a new
    // message.
    shown_.erase(shown);
  }
}

}  // namespace app
