// A message bus of the test's own, in place of the system's or the session's.
#pragma once

#include <gio/gio.h>

#include <string>

class MessageBus {
 public:
  MessageBus() {
    GDataInputStream* said = g_data_input_stream_new(g_subprocess_get_stdout_pipe(process_));
    char* line = g_data_input_stream_read_line(said, nullptr, nullptr, nullptr);
    address_ = line ? line : "";
    g_free(line);
    g_object_unref(said);
  }
  MessageBus(const MessageBus&) = delete;
  ~MessageBus() {
    g_subprocess_force_exit(process_);  // works on another thread
    g_subprocess_wait(process_, nullptr, nullptr);
    g_object_unref(process_);
  }

  const std::string& address() const { return address_; }
  /// Connects a program, which others know by this name if one is given.
  GDBusConnection* connect(const char* name = nullptr) const {
    constexpr auto kFlags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                 G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    GDBusConnection* program =
        g_dbus_connection_new_for_address_sync(address_.c_str(), kFlags, nullptr, nullptr, nullptr);
    if (name) {
      GVariant* owned = g_dbus_connection_call_sync(
          program, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", "RequestName",
          g_variant_new("(su)", name, 0), nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
      g_variant_unref(owned);
    }
    return program;
  }

 private:
  GSubprocess* const process_ = g_subprocess_new(G_SUBPROCESS_FLAGS_STDOUT_PIPE, nullptr, "dbus-daemon", "--session",
                                                 "--nofork", "--print-address", nullptr);
  std::string address_;
};
