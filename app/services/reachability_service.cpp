/*
 * Sends one small request that caches can't answer and takes only a complete reply as a yes.
 */
#include "services/reachability_service.h"

namespace app {

ReachabilityService::ReachabilityService(std::string apiBaseUrl)
    : http_({.baseUrl = std::move(apiBaseUrl), .silence = std::chrono::seconds(3), .log = false}) {}

Task<bool> ReachabilityService::isBackendReachable() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const auto reply =
      co_await http_.send({.path = "/public/config",
                           .query = {{"_", std::to_string(now / std::chrono::milliseconds(1))}},
                           .headers = {{"Cache-Control", "no-store, no-cache"}, {"Pragma", "no-cache"}}});
  // Status 200 alone is not enough: the reply must also carry serverTime.
  co_return reply && reply->status == 200 && reply->json().at("serverTime");
}

}  // namespace app
