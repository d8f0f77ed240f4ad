// A microphone that nobody hears until the user turns it on.
//
//   co_await microphone_.use(device);
//   co_await microphone_.turnOn();
//
// Main thread only.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "media/devices.h"
#include "media/gate.h"
#include "media/processing.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class Pipeline;

class Microphone {
 public:
  /// `lost` is told when a device in use has gone or broken. It is closed then. (Most sound servers
  /// don't tell, but go on with silence or another device: watch the list of devices.)
  Microphone(std::shared_ptr<Processing> processing, std::function<void(const DeviceError&)> lost,
             std::string trackId = "microphone");
  ~Microphone();
  Microphone(const Microphone&) = delete;

  /// What it hears, or silence while it is off. It stays the same, whichever device is used.
  const std::shared_ptr<AudioTrack>& track() const;
  bool isOn() const;

  /// What to use from now on. An open device is heard until the new one delivers, and goes on if
  /// that one fails; a closed one stays closed. Throws DeviceError.
  app::Task<void> use(Device device);
  /// Opens the device, if need be. Throws DeviceError; then it is off.
  app::Task<void> turnOn();
  /// Once this returns, there is silence. The device stays open, to be back with the next word, and
  /// to notice that somebody speaks while being muted.
  void turnOff();
  /// Off, and the device is free.
  void close();

  /// How loud it is in front of the microphone, from 0 to 1. Falls slowly.
  float level() const;

 private:
  struct Line;
  class Path;
  app::Future<void> open();
  void watch();
  void onFailure(const Line* line, const DeviceError& error);

  const std::function<void(const DeviceError&)> lost_;
  const std::shared_ptr<Path> path_;
  Device device_;
  std::unique_ptr<Line> current_, next_;
  std::optional<app::Completer<void>> opening_;
  app::Timer watching_;
};

}  // namespace media
