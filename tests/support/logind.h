// A message bus with a logind of the test's own, in place of the system's.
#pragma once

#include <gio/gio.h>

#include <string>

class Logind {
 public:
  Logind() {
    GDataInputStream* said = g_data_input_stream_new(g_subprocess_get_stdout_pipe(bus_));
    char* line = g_data_input_stream_read_line(said, nullptr, nullptr, nullptr);
    address_ = line ? line : "";
    g_free(line);
    g_object_unref(said);
    constexpr auto kFlags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                 G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    logind_ = g_dbus_connection_new_for_address_sync(address().c_str(), kFlags, nullptr, nullptr, nullptr);
    GVariant* owned = g_dbus_connection_call_sync(
        logind_, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", "RequestName",
        g_variant_new("(su)", "org.freedesktop.login1", 0), nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
    g_variant_unref(owned);
  }
  Logind(const Logind&) = delete;
  ~Logind() {
    g_object_unref(logind_);
    g_subprocess_force_exit(bus_);
    g_object_unref(bus_);
  }

  const std::string& address() const { return address_; }
  /// The computer is about to sleep, or has woken up.
  void prepareForSleep(bool sleeping) {
    g_dbus_connection_emit_signal(logind_, nullptr, "/org/freedesktop/login1", "org.freedesktop.login1.Manager",
                                  "PrepareForSleep", g_variant_new("(b)", sleeping), nullptr);
  }

 private:
  GSubprocess* const bus_ = g_subprocess_new(G_SUBPROCESS_FLAGS_STDOUT_PIPE, nullptr, "dbus-daemon", "--session",
                                             "--nofork", "--print-address", nullptr);
  std::string address_;
  GDBusConnection* logind_;
};
