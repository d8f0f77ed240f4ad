// Removes from what the microphone hears what the speakers play, and noise, and evens out how loud
// people are.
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

  /// Off, everything stays as it was heard, for musicians.
  void enable(bool enabled) { enabled_ = enabled; }

  /// Exactly what the speakers get, in order, and how long from now until it is heard. Rather too
  /// short than too long: told a longer delay than the real one, it removes no echo for a second.
  void played(Piece& piece, int delayMs);
  /// What the microphone heard, in place.
  void clean(Piece& piece);

 private:
  struct Module;
  const std::unique_ptr<Module> module_;
  std::atomic<bool> enabled_ = true;
  std::atomic<int> delayMs_ = 0;
};

}  // namespace media
