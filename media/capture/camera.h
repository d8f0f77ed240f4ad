// A camera that is off until the user turns it on.
//
//   co_await camera_.use(device, {.width = 640, .height = 480, .fps = 20});
//   co_await camera_.turnOn();
//
// Main thread only.
#pragma once

#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>

#include "media/devices.h"
#include "media/gate.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class Pipeline;

class Camera {
 public:
  struct Format {
    int width = 1280, height = 720, fps = 30;  // at most
    bool operator==(const Format&) const = default;
  };

  /// `lost` is told when a camera that was on has gone or broken. It is off then.
  explicit Camera(std::function<void(const DeviceError&)> lost, std::string trackId = "camera");
  ~Camera();
  Camera(const Camera&) = delete;

  /// What it sees while it is on. It stays the same, whichever device and format are used.
  const std::shared_ptr<VideoTrack>& track() const { return track_; }
  bool isOn() const { return gate_->isOpen(); }

  /// What to use from now on. If the camera is on, it changes at once; if it is off, it stays so.
  app::Task<void> use(Device device, Format format);
  /// Both complete with the next picture, or when it is turned off meanwhile. They throw
  /// DeviceError if nothing comes; then it is off.
  app::Task<void> turnOn();
  /// Once this returns, no picture passes any more, not even one that an effect is still at work
  /// on. The device is closed.
  void turnOff();

 private:
  app::Future<void> open();

  const std::function<void(const DeviceError&)> lost_;
  const std::shared_ptr<Gate> gate_ = std::make_shared<Gate>();
  const std::shared_ptr<VideoTrack> track_;
  Device device_;
  Format format_;
  std::unique_ptr<Pipeline> pipeline_;
  std::shared_future<void> closed_;  // a camera can be opened only once at a time
  std::optional<app::Completer<void>> opening_;
};

}  // namespace media
