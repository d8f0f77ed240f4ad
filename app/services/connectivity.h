// Whether this device has a way to the meeting service, as far as the system knows. Changes arrive
// by themselves; whether the service really answers is ReachabilityService's to find out.
#pragma once

#include <gio/gio.h>

#include "config/env_config.h"
#include "toolkit/state/provider.h"

namespace app {

enum class Connectivity { unknown, offline, online };

class ConnectivityNotifier : public StateNotifier<Connectivity> {
 public:
  explicit ConnectivityNotifier(std::string service = EnvConfig::current().apiBaseUrl);
  ~ConnectivityNotifier() override;

 private:
  Task<void> check();

  const std::string service_;
  GNetworkMonitor* monitor_ = g_network_monitor_get_default();
  gulong changes_;
};

inline Provider<ConnectivityNotifier> connectivityProvider{Keep::always};

}  // namespace app
