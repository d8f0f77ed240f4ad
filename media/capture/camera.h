// A camera that is off until the user turns it on.
//
//   co_await camera_.turnOn(device, {.width = 640, .height = 480, .fps = 20});
//
// Main thread only.
#pragma once

#include <functional>
#include <future>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "media/devices.h"
#include "media/gate.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class Pipeline;

/// The most that is asked of a camera; it may give less.
struct PictureFormat {
  int width = 1280, height = 720, fps = 30;
  bool operator==(const PictureFormat&) const = default;
};

class Camera {
 public:
  /// `lost` is told when a camera that was on has gone or broken. It is off then.
  explicit Camera(std::function<void(const DeviceError&)> lost, std::string trackId = "camera");
  ~Camera();
  Camera(const Camera&) = delete;

  /// What it sees while it is on. It stays the same, whichever device and format are used.
  const std::shared_ptr<VideoTrack>& track() const { return track_; }
  bool isOn() const { return gate_->isOpen(); }
  /// The one asked for last.
  const PictureFormat& format() const { return format_; }

  /// Also changes the device or the format of a camera that is on. Completes with the next picture,
  /// or when it is turned off meanwhile. Throws DeviceError if nothing comes; then it is off.
  app::Task<void> turnOn(Device device, PictureFormat format = {});
  /// Once this returns, no picture passes any more, not even one that an effect is still at work
  /// on. The device is closed.
  void turnOff();

 private:
  app::Future<void> open();
  void close();

  const std::function<void(const DeviceError&)> lost_;
  const std::shared_ptr<Gate> gate_ = std::make_shared<Gate>();
  const std::shared_ptr<VideoTrack> track_;
  Device device_;
  PictureFormat format_;
  std::unique_ptr<Pipeline> pipeline_;
  // By id: a device can be opened only once at a time, whoever does it.
  static inline std::map<std::string, std::shared_future<void>> closed_;
  std::optional<app::Completer<void>> opening_;
};

}  // namespace media
