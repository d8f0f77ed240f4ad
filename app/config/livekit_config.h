// In what quality a meeting's pictures are sent. What is not named here keeps the media library's own
// default.
#pragma once

namespace app {

struct VideoEncoding {
  int maxFramerate;
  int maxBitrate;  ///< bits per second
};

struct LiveKitConfig {
  struct Camera {
    int width = 1280, height = 720;
    VideoEncoding encoding{30, 1'700'000};
  } camera;

  struct ScreenShare {
    VideoEncoding encoding{15, 5'000'000};
  } screenShare;

  static const LiveKitConfig& defaults();
};

inline const LiveKitConfig& LiveKitConfig::defaults() {
  static const LiveKitConfig config;
  return config;
}

}  // namespace app
