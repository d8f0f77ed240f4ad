// Cleans the microphone's sound: removes noise and what comes from the speakers, and evens out how loud people are.
#pragma once

#include <atomic>
#include <memory>

#include "media/tracks.h"

namespace media {

/// Shared by the microphone and the speakers that are in one room. One thread may play while
/// another records.
class Processing {
 public:
  Processing();
  ~Processing();

  /// While this is off, everything stays as it was heard: for musicians.
  void enable(bool enabled) { enabled_ = enabled; }

  /// To be told exactly what the speakers get, in order, and how long it takes until that is heard. The delay should
  /// rather be too short than too long: after one that is longer than the real delay, no echo is removed for a second.
  void played(Piece& piece, int delayMs);
  /// Cleans what the microphone heard, in place.
  void clean(Piece& piece);

 private:
  struct Module;
  const std::unique_ptr<Module> module_;
  std::atomic<bool> enabled_ = true;
  std::atomic<int> delayMs_ = 0;
};

}  // namespace media
