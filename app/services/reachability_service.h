// Tells a lost network from a lost meeting: does the meeting service answer?
#pragma once

#include "core/network/http_client.h"

namespace app {

class ReachabilityService {
 public:
  explicit ReachabilityService(std::string apiBaseUrl = EnvConfig::current().apiBaseUrl);

  /// Asks the service for its public configuration, past every cache and without signing in. Any
  /// failure means no, and so does a silence of three seconds.
  Task<bool> isBackendReachable();

 private:
  HttpClient http_;
};

inline Provider<ReachabilityService> reachabilityServiceProvider{Keep::always};

}  // namespace app
