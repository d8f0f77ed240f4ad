// Tells when the computer has woken up from standby, as logind knows it.
#pragma once

#include <gio/gio.h>

#include <string>

#include "toolkit/state/provider.h"

namespace app {

/// How often that was since the client started. Without logind it stays at 0.
class WakeUpNotifier : public StateNotifier<int> {
 public:
  /// `bus`: the address of the system's message bus.
  explicit WakeUpNotifier(std::string bus = systemBus());
  ~WakeUpNotifier() override;

 private:
  static std::string systemBus();
  Task<void> connect(std::string address);

  GDBusConnection* bus_ = nullptr;
  guint signal_ = 0;
};
inline Provider<WakeUpNotifier> wakeUpProvider{Keep::always};

}  // namespace app
