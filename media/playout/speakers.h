// The loudspeakers or headphones, through which everybody in the room is heard. Main thread only.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "media/devices.h"
#include "media/processing.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class Speakers {
 public:
  /// Sound that is pushed into a track is heard after this time; pictures that belong to it can wait as long.
  static constexpr std::chrono::milliseconds kDelay{40};

  /// `lost` is told when the device in use has gone or broken.
  Speakers(std::shared_ptr<Processing> processing, std::function<void(const DeviceError&)> lost);
  ~Speakers();
  Speakers(const Speakers&) = delete;

  /// The former device plays until this one does, and goes on if it fails. Throws DeviceError.
  app::Task<void> use(Device device);
  void close();

  /// Heard as long as the result is kept.
  Tap play(AudioTrack& track);
  using Sound = std::shared_ptr<const std::vector<int16_t>>;  // as a track's, all at once
  /// Plays it once, from its beginning, even if it is being heard already.
  void play(Sound sound);

 private:
  struct Line;
  class Mixer;
  void onEnd(const Line* line, const DeviceError& error);

  const std::function<void(const DeviceError&)> lost_;
  const std::shared_ptr<Mixer> mixer_;
  Device device_;
  std::unique_ptr<Line> current_, next_, former_;
  app::Timer fading_;  // until the former one has played what it has
  std::optional<app::Completer<void>> opening_;
};

}  // namespace media
