#include "services/wake_up.h"

#include "toolkit/async/gio.h"

namespace app {

std::string WakeUpNotifier::systemBus() {
  char* address = g_dbus_address_get_for_bus_sync(G_BUS_TYPE_SYSTEM, nullptr, nullptr);
  const std::string text = address ? address : "";
  g_free(address);
  return text;
}

WakeUpNotifier::WakeUpNotifier(std::string bus) : StateNotifier(0) { spawn(connect(std::move(bus))); }

WakeUpNotifier::~WakeUpNotifier() {
  if (bus_) g_dbus_connection_signal_unsubscribe(bus_, signal_);
  g_clear_object(&bus_);
}

Task<void> WakeUpNotifier::connect(std::string address) {
  // GLib connects on a thread of its own. If that and another one both are the first to need this
  // type, they may wait for each other for ever.
  g_type_ensure(G_TYPE_PROXY_ADDRESS);
  const auto connected = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    constexpr auto kFlags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                 G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    g_dbus_connection_new_for_address(address.c_str(), kFlags, nullptr, nullptr, done, data);
  });
  bus_ = g_dbus_connection_new_for_address_finish(connected.get(), nullptr);
  if (!bus_) co_return;  // a container, or a system without it
  // Comes twice, with true before the computer sleeps and with false afterwards.
  const auto sleeps =
      +[](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* arguments, gpointer self) {
        gboolean sleeping = TRUE;
        if (g_variant_is_of_type(arguments, G_VARIANT_TYPE("(b)"))) g_variant_get(arguments, "(b)", &sleeping);
        if (!sleeping) static_cast<WakeUpNotifier*>(self)->update([](int& count) { ++count; });
      };
  signal_ = g_dbus_connection_signal_subscribe(bus_, "org.freedesktop.login1", "org.freedesktop.login1.Manager",
                                               "PrepareForSleep", "/org/freedesktop/login1", nullptr,
                                               G_DBUS_SIGNAL_FLAGS_NONE, sleeps, this, nullptr);
}

}  // namespace app
