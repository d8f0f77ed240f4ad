/*
 * Holds off the idle state of the desktop while an object lives, through GTK or, where GTK gives
 * no cookie, through a D-Bus call to the power manager. The destructor undoes either one: it
 * returns the cookie, and completes the future on which the coroutine waits before it sends
 * UnInhibit.
 */
#include "ui/widgets/room/stay_awake.h"

#include <gtk/gtk.h>

#include "config/brand_config.h"
#include "toolkit/async/gio.h"

namespace app {

/// Asks the desktop's power manager, until the end has come.
static Task<void> stayAwake(std::string reason, Future<void> end) {
  GDBusConnection* found = g_application_get_dbus_connection(g_application_get_default());
  if (!found) co_return;
  // A reference of its own, since the coroutine goes on after StayAwake is gone, to send the last
  // call.
  const std::shared_ptr<GDBusConnection> bus(G_DBUS_CONNECTION(g_object_ref(found)), g_object_unref);
  const auto call = [&](const char* method, GVariant* arguments, GAsyncReadyCallback done, gpointer data) {
    g_dbus_connection_call(bus.get(), "org.freedesktop.PowerManagement", "/org/freedesktop/PowerManagement/Inhibit",
                           "org.freedesktop.PowerManagement.Inhibit", method, arguments, nullptr,
                           G_DBUS_CALL_FLAGS_NO_AUTO_START, -1, nullptr, done, data);
  };
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    call("Inhibit", g_variant_new("(ss)", BrandConfig::current().appName, reason.c_str()), done, data);
  });
  GVariant* number = g_dbus_connection_call_finish(bus.get(), result.get(), nullptr);
  if (!number) co_return;
  co_await end;
  // The reply of Inhibit goes back whole as the arguments. It is not floating, so the call takes
  // its own reference and ours must still be dropped.
  call("UnInhibit", number, nullptr, nullptr);
  g_variant_unref(number);
}

StayAwake::StayAwake(const char* reason) {
  GApplication* program = g_application_get_default();
  if (!GTK_IS_APPLICATION(program)) return;
  cookie_ = gtk_application_inhibit(GTK_APPLICATION(program), nullptr, GTK_APPLICATION_INHIBIT_IDLE, reason);
  // GTK asks the session manager, and Xfce's can't do it.
  if (!cookie_) spawn(stayAwake(reason, end_.future()));
}

StayAwake::~StayAwake() {
  if (cookie_) gtk_application_uninhibit(GTK_APPLICATION(g_application_get_default()), cookie_);
  end_.complete();
}

}  // namespace app
