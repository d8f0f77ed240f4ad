// Trying out the microphone and the speakers outside of meetings.
#pragma once

#include "media/capture/microphone.h"
#include "media/levels.h"
#include "services/device_service.h"
#include "toolkit/async/latest.h"

namespace app {

struct MicTest {
  bool isRunning = false;
  std::vector<double> levels;     ///< for an AudioLevelMeter; none before the first sound
  bool levelUnavailable = false;  ///< the last test ended because nothing could be heard
  bool operator==(const MicTest&) const = default;
};

/// Opens the microphone for itself, for 15 seconds at most. Without any sound it ends after 2.
class MicTestController : public StateNotifier<MicTest> {
 public:
  explicit MicTestController(std::chrono::milliseconds longest = std::chrono::seconds(15));

  // By id; without one, or if it isn't there, the system's default.
  void start(const std::optional<std::string>& deviceId);
  void stop() { end(false); }
  void toggle(const std::optional<std::string>& deviceId) { state().isRunning ? stop() : start(deviceId); }
  /// If a test runs, it goes on with another microphone.
  void switchDevice(const std::optional<std::string>& deviceId);

 private:
  struct Ear;
  Task<void> listenTo(Device device);
  void look();
  void end(bool unavailable);

  const std::chrono::milliseconds longest_;
  const std::shared_ptr<DeviceLists> lists_ = deviceListsProvider();
  const std::shared_ptr<Ear> ear_;
  media::Microphone microphone_;
  media::Tap hearing_;
  std::optional<std::string> deviceId_;
  Latest tests_;  // the outcome of an earlier test is ignored
  Timer looking_, silence_, enough_;
};
inline Provider<MicTestController> micTestProvider{[] { return std::make_shared<MicTestController>(); }};

/// Plays a sound from the speakers that the user has chosen. False: they can't be used.
Task<bool> playSpeakerTest();

}  // namespace app
