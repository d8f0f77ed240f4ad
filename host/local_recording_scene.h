// What a local recording shows and sounds like at one moment, and how that is drawn and mixed.
// Canvas and bitmaps are packed rows of B, G, R, A.
#pragma once

#include <cstdint>
#include <deque>
#include <limits>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "media/tracks.h"

namespace zunaro::localrec {

/// Sound often comes late by up to this many samples.
constexpr int64_t kPatience = media::kSampleRate / 10;

/// A label or the clock. Its colours are not multiplied by their alpha.
struct Bitmap {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;
};

/// The newest picture of one track. Any thread.
class VideoSource {
 public:
  void push(media::FramePtr frame);
  media::FramePtr latest() const;  // null before the first one

 private:
  mutable std::mutex mutex_;
  media::FramePtr frame_;
};

/// The sound of one track, every piece in its place on the recording's time line. Any thread.
///
/// Whatever arrives has been heard by then. On a busy machine nothing may come for seconds, and
/// then all of it at once: that goes back to where it was heard.
class AudioSource {
 public:
  /// `arrived` is the recorded time, in samples.
  void push(const media::Piece& piece, int64_t arrived);
  /// Whether some of what was heard before `to` may still come, at the recorded time `now`.
  bool isLate(int64_t to, int64_t now);
  /// Nothing more is awaited, but what comes is still taken.
  void giveUp();
  /// Adds what was heard from `from` on, and forgets everything up to the end of `mix`.
  void mix(int64_t from, std::span<int32_t> mix);

 private:
  // Pieces grow or shrink by one sample to follow a device whose clock is slow or fast.
  struct Block {
    int64_t start;
    int size;
    std::array<int16_t, std::tuple_size_v<media::Piece> + 1> samples;
  };

  std::mutex mutex_;
  std::deque<Block> blocks_;
  int64_t next_ = std::numeric_limits<int64_t>::min() / 2;  // where the next piece belongs
  // How much silence there has been since `certain_`. Until the source delivers at its normal pace again, what looks
  // like silence may be sound that is late: what has come since then moves back into it.
  int64_t silence_ = 0, certain_ = 0;
  int64_t leastDelay_ = 0;        // of the pieces since the last look
  int pieces_ = 0, stretch_ = 0;  // since the last look; by how much that changes each piece
  // Until then, the mixer waits for this source when it is late; after that, only until it has asked a few times.
  int64_t awaitedUntil_ = 0;  // 0: not at all
  int questions_ = 0;
};

/// Drawn in order: later tiles lie over earlier ones.
struct SceneTile {
  std::shared_ptr<const VideoSource> video;  // null: just the empty tile
  int x = 0, y = 0, w = 0, h = 0;
  bool share = false, speaking = false;
  std::shared_ptr<const Bitmap> label;
};

/// Replaced whole, never changed.
struct Scene {
  std::vector<SceneTile> tiles;
  std::shared_ptr<const Bitmap> clock;
  std::vector<std::shared_ptr<AudioSource>> audio;
};

/// Draws scenes. One thread at a time.
class Composer {
 public:
  Composer(int width, int height) : width_(width), height_(height) {}
  /// The canvas, which stays as it is until the next call.
  const std::vector<uint8_t>& compose(const Scene& scene);

 private:
  struct Area {
    int x, y, w, h;
  };
  Area clip(Area area) const;
  void fill(Area area, uint32_t colour);
  void drawVideo(const media::Frame& frame, const SceneTile& tile);
  void alphaBlit(const Bitmap& bitmap, int x, int y);

  const int width_, height_;
  std::vector<uint8_t> canvas_, scaled_, picture_;
};

/// Adds up what all sources have from `from` on, as stereo; too loud is cut off.
void mixChunk(const Scene& scene, int64_t from, std::span<int32_t> mix, std::span<int16_t> stereo);

}  // namespace zunaro::localrec
