// Tells a lost network from a lost meeting: does the meeting service answer?
#pragma once

#include <libsoup/soup.h>

#include <memory>
#include <string>

#include "config/env_config.h"
#include "toolkit/async/task.h"
#include "toolkit/state/provider.h"

namespace app {

class ReachabilityService {
 public:
  explicit ReachabilityService(std::string apiBaseUrl = EnvConfig::current().apiBaseUrl);

  /// Asks the service for its public configuration, past every cache and without signing in. Any
  /// failure means no, and so does a silence of three seconds.
  Task<bool> isBackendReachable();

 private:
  const std::string address_;
  std::shared_ptr<SoupSession> session_{soup_session_new(), g_object_unref};
};

inline Provider<ReachabilityService> reachabilityServiceProvider{Keep::always};

}  // namespace app
