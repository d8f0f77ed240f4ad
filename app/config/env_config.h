// Where this build finds the meeting service. Fixed when it is built: see CMakeLists.txt.
#pragma once

#include <map>
#include <string>

namespace app {

struct EnvConfig {
  std::string apiBaseUrl;        ///< the REST API, ending in "/api"
  std::string wsBaseUrl;         ///< the realtime channel
  std::string liveKitUrl;        ///< the media server, where a media token names none
  std::string webAppBaseUrl;     ///< origin of the links that people share
  std::string screenShareCodec;  ///< "vp9", "av1", "h264" or "h265" in place of VP8
  std::string googleSignInUrl;   ///< the page that the browser opens
  std::string googleClientId;    ///< empty: signing in by browser is not offered
  std::string videoSiteUrl;      ///< where the videos come from that people watch together
  std::string videoPictureUrl;   ///< where the preview pictures of these videos come from
  std::string officeViewerUrl;   ///< a web page that shows the Office file at "?src="; empty: none
  std::string environment = "prod";
  bool enableHttpLogging = false;

  /// Built on first use.
  static const EnvConfig& current();
  /// Addresses that replace the build's, by the build's names for them ("API_BASE_URL"). Tests fill it, before
  /// `current` is first used, to reach a server of their own.
  static inline std::map<std::string, std::string> runtime;
  static EnvConfig fromDefines();

  std::string toString() const;
};

}  // namespace app
