// Whether this device has a way to the meeting service, as far as the system knows. Changes arrive
// by themselves; whether the service really answers is ReachabilityService's to find out.
#pragma once

#include <gio/gio.h>

#include "config/env_config.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

enum class Connectivity { unknown, offline, online };

class ConnectivityNotifier : public StateNotifier<Connectivity> {
 public:
  /// `pause`: until it asks again while there is no way. The system tells when another network is there, but
  /// not when a name can be looked up again.
  explicit ConnectivityNotifier(std::string service = EnvConfig::current().apiBaseUrl,
                                std::chrono::milliseconds pause = std::chrono::seconds(5));
  ~ConnectivityNotifier() override;

 private:
  Task<void> check();

  const std::string service_;
  const std::chrono::milliseconds pause_;
  Timer again_;
  Latest checks_;
  GNetworkMonitor* monitor_ = g_network_monitor_get_default();
  gulong changes_;
};

inline Provider<ConnectivityNotifier> connectivityProvider{Keep::always};

}  // namespace app
