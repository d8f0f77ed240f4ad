/*
 * Gathers the build's macros into one configuration, in which entries of `runtime` can replace
 * most of the addresses.
 */
#include "config/env_config.h"

namespace app {

EnvConfig EnvConfig::fromDefines() {
  // An empty entry counts as none: with "API_BASE_URL" set to "", the built address stays.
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
      .googleSignInUrl = address("GOOGLE_SIGN_IN_URL", GOOGLE_SIGN_IN_URL),
      .googleClientId = address("GOOGLE_CLIENT_ID", GOOGLE_CLIENT_ID),
      .videoSiteUrl = address("VIDEO_SITE_URL", VIDEO_SITE_URL),
      .videoPictureUrl = address("VIDEO_PICTURE_URL", VIDEO_PICTURE_URL),
      .officeViewerUrl = OFFICE_VIEWER_URL,
      .enableHttpLogging = HTTP_LOGGING,
  };
}

const EnvConfig& EnvConfig::current() {
  // The first call fixes the result, so later changes of `runtime` no longer show here.
  static const EnvConfig config = fromDefines();
  return config;
}

std::string EnvConfig::toString() const {
  return "EnvConfig(environment: " + environment + ", apiBaseUrl: " + apiBaseUrl + ")";
}

}  // namespace app
