// Whether somebody speaks in a track: what the others are shown as "speaking".
#pragma once

#include <functional>
#include <memory>

#include "media/tracks.h"

namespace media {

/// Begins with the first syllable, and goes on through the pauses between words. Breath, a keyboard and a noisy room
/// are no speech.
class Speech {
 public:
  /// `changed` is called on the main thread when it begins and when it ends; perhaps once more after this has gone.
  Speech(AudioTrack& track, std::function<void()> changed);
  bool isHeard() const;

 private:
  struct Ear;
  const std::shared_ptr<Ear> ear_;
  Tap tap_;
};

}  // namespace media
