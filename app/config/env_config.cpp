#include "config/env_config.h"

namespace app {

EnvConfig EnvConfig::fromDefines() {
  const auto address = [](const char* name, const char* built) -> std::string {
    const auto own = runtime.find(name);
    return own != runtime.end() && !own->second.empty() ? own->second : built;
  };
  return {
      .apiBaseUrl = address("API_BASE_URL", API_BASE_URL),
      .wsBaseUrl = address("WS_BASE_URL", WS_BASE_URL),
      .liveKitUrl = address("LIVEKIT_URL", LIVEKIT_URL),
      .webAppBaseUrl = address("WEB_APP_BASE_URL", WEB_APP_BASE_URL),
      .screenShareCodec = SCREENSHARE_CODEC,
      .enableHttpLogging = HTTP_LOGGING,
  };
}

const EnvConfig& EnvConfig::current() {
  static const EnvConfig config = fromDefines();
  return config;
}

std::string EnvConfig::toString() const {
  return "EnvConfig(environment: " + environment + ", apiBaseUrl: " + apiBaseUrl + ")";
}

}  // namespace app
