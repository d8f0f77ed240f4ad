// A message bus with a logind of the test's own, in place of the system's.
#pragma once

#include "support/message_bus.h"

class Logind {
 public:
  Logind() = default;
  Logind(const Logind&) = delete;
  ~Logind() { g_object_unref(logind_); }

  const std::string& address() const { return bus_.address(); }
  /// The computer is about to sleep, or has woken up.
  void prepareForSleep(bool sleeping) {
    g_dbus_connection_emit_signal(logind_, nullptr, "/org/freedesktop/login1", "org.freedesktop.login1.Manager",
                                  "PrepareForSleep", g_variant_new("(b)", sleeping), nullptr);
  }

 private:
  const MessageBus bus_;
  GDBusConnection* const logind_ = bus_.connect("org.freedesktop.login1");
};
