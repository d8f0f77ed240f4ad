// In what quality a meeting's video is sent, and which STUN servers help to connect. Everything else keeps the media
// library's own defaults.
#pragma once

#include <string>
#include <vector>

namespace app {

struct VideoEncoding {
  int maxFramerate;
  int maxBitrate;  ///< bits per second
};

struct LiveKitConfig {
  struct Camera {
    int width = 1280, height = 720;
    VideoEncoding encoding{30, 1'700'000};
    int smallBitrate = 500'000;  ///< for a camera that gives smaller pictures only
  } camera{};

  struct ScreenShare {
    VideoEncoding encoding{15, 5'000'000};
  } screenShare{};

  std::vector<std::string> stunServers;  ///< fixed by the build: see CMakeLists.txt

  static const LiveKitConfig& defaults();
};

/// "one.example.org, two.example.org:3478" as addresses.
std::vector<std::string> stunAddresses(std::string hosts);

}  // namespace app
