// How a meeting's media are captured, published and received. What is not named here keeps the
// media library's own default.
#pragma once

#include <array>
#include <string_view>

namespace app {

struct VideoEncoding {
  int maxFramerate;
  int maxBitrate;  ///< bits per second
};

struct LiveKitConfig {
  struct Room {
    bool adaptiveStream = true;  ///< receive video in the quality at which it is shown
    bool dynacast = true;        ///< pause the layers that nobody receives
  } room;

  struct Camera {
    int width = 1280, height = 720;
    int maxFramerate = 30;
    VideoEncoding encoding{30, 1'700'000};
  } camera;

  struct ScreenShare {
    int width = 2560, height = 1440;
    VideoEncoding encoding{15, 5'000'000};
  } screenShare;

  struct Microphone {
    bool noiseSuppression = true;
    bool echoCancellation = true;
    bool autoGainControl = true;
    bool highPassFilter = false;
  } microphone;

  struct Publishing {
    std::string_view videoCodec = "vp8";
    std::string_view backupCodec = "vp8";
    bool simulcast = true;
    bool audioDtx = true;  ///< send next to nothing during silence
    bool audioRed = true;  ///< repeat recent sound, against lost packets
    bool preConnectAudio = false;
  } publishing;

  struct Connection {
    bool autoSubscribe = false;  ///< the room engine chooses what to receive
    std::array<std::string_view, 2> stunServers = {"stun:stun.l.google.com:19302", "stun:stun1.l.google.com:19302"};
  } connection;

  static const LiveKitConfig& defaults();
};

inline const LiveKitConfig& LiveKitConfig::defaults() {
  static const LiveKitConfig config;
  return config;
}

}  // namespace app
