#include "media/speech.h"

#include <glib.h>

#include <algorithm>
#include <atomic>

namespace media {

struct Speech::Ear {
  static constexpr int kLoud = 400;      // of 32768, on average: -38 dB
  static constexpr int kSyllable = 10;   // pieces of 10 ms; a key that is struck is over sooner
  static constexpr int kLongPause = 50;  // from here on, somebody has ended

  const std::function<void()> changed;
  std::atomic<bool> hears = false;
  int loud = 0, pause = kLongPause;  // for this many pieces

  void take(const Piece& piece) {
    int64_t energy = 0;
    for (const int sample : piece) energy += sample * sample;
    loud = energy < kLoud * kLoud * int64_t(piece.size()) ? 0 : loud + 1;
    pause = loud >= kSyllable ? 0 : std::min(pause + 1, kLongPause);
    const bool now = pause < kLongPause;
    if (hears.exchange(now) != now) tell();
  }

  void tell() const {
    using Call = std::function<void()>;
    g_idle_add_full(
        G_PRIORITY_DEFAULT, [](gpointer call) -> gboolean { return (*static_cast<Call*>(call))(), G_SOURCE_REMOVE; },
        new Call(changed), [](gpointer call) { delete static_cast<Call*>(call); });
  }
};

Speech::Speech(AudioTrack& track, std::function<void()> changed)
    : ear_(std::make_shared<Ear>(std::move(changed))),
      tap_(track.tap([ear = ear_](const Piece& piece) { ear->take(piece); })) {}

bool Speech::isHeard() const { return ear_->hears; }

}  // namespace media
