/*
 * Draws the pictures and mixes the sound of a recording. A VideoSource keeps just its newest
 * frame, and Composer paints these, tile by tile, onto one canvas. An AudioSource lays arriving
 * pieces on the recorded time as blocks, counted in samples, evens out clocks that differ, and
 * tells through isLate whether a range is worth waiting for before it is mixed. Locks let one
 * thread feed a source while another reads it. Mixing frees the blocks it has passed, so ranges
 * must be taken in rising order.
 */
#include "host/local_recording_scene.h"

#include <libyuv.h>

#include <algorithm>
#include <ranges>

namespace zunaro::localrec {
namespace {

constexpr uint32_t kCanvas = 0xff121212, kTile = 0xff1f1f1f, kShare = 0xff000000, kSpeaking = 0xff0080ff;
constexpr int kBorder = 3, kLabelMargin = 10, kClockMargin = 12;

constexpr int kPieceSize = std::tuple_size_v<media::Piece>;
// In samples. kLastWords counts on the same ten seconds, so the two change together.
constexpr int64_t kKept = 10 * media::kSampleRate;
constexpr int kPiecesBetweenLooks = 100;
/// How long the mixer waits for somebody's late sound, and how often it asks at least.
constexpr int64_t kHope = 3 * media::kSampleRate;
constexpr int kLeastQuestions = 5;

}  // namespace

void VideoSource::push(media::FramePtr frame) {
  const std::lock_guard lock(mutex_);
  frame_.swap(frame);  // the old one is freed outside the lock
}

// The caller shares the frame, so it outlives a push that comes while it is being drawn.
media::FramePtr VideoSource::latest() const {
  const std::lock_guard lock(mutex_);
  return frame_;
}

void AudioSource::push(const media::Piece& piece, int64_t arrived) {
  const std::lock_guard lock(mutex_);
  // A piece arrives when its last sample is complete, so it began one piece earlier.
  const int64_t now = arrived - kPieceSize;
  // More sound has come since the silences than there was time to hear: so they were none, and the sound was late.
  if (const int64_t back = std::min(silence_, next_ - now); back > kPieceSize / 8) {
    // Say pieces have 480 samples, sound reaches 480, and a piece beginning at 10080 opens a
    // silence of 9600. If another arrives at the same moment, next_ is 10560 but now is 10080:
    // back is 480, the first piece moves to 9600 and the new one follows at 10080.
    next_ -= back, silence_ -= back;
    pieces_ = 0;
    int64_t end = next_;
    // From the newest backwards, blocks move just far enough to end where the next begins; one
    // that already fits ends the loop.
    for (Block& block : std::views::reverse(blocks_)) {
      if (block.start + block.size <= end) break;
      end = block.start = end - block.size;
    }
  }
  int64_t delay = now - next_;
  if (delay > kPatience || delay < -2 * kPieceSize) {
    // certain_ stays at the start of the first open silence: what lies behind it may still move.
    if (silence_ == 0) certain_ = next_;
    silence_ = delay > 0 ? silence_ + delay : 0;
    next_ = now;
    delay = leastDelay_ = pieces_ = stretch_ = 0;
  }
  // A piece is often late but never early, so the least delay of a second is what the clocks
  // differ.
  leastDelay_ = pieces_ == 0 ? delay : std::min(leastDelay_, delay);
  // After this many pieces, the source delivers at its normal pace. Half as many would fit into a delay that isn't yet
  // taken for a silence.
  if (++pieces_ == 2 * kPatience / kPieceSize) silence_ = 0;
  // With pieces of 480, a least delay of 300 exceeds 240, so the next 100 blocks take 481 samples
  // each. That gains 100, the delay falls to about 200, and the stretching stops. The same counter
  // settles silences, so the limit above must not exceed kPiecesBetweenLooks.
  if (pieces_ == kPiecesBetweenLooks) {
    pieces_ = 0;
    stretch_ = leastDelay_ > kPieceSize / 2 ? 1 : leastDelay_ < -kPieceSize / 2 ? -1 : 0;
  }
  // While a silence is open, pieces don't extend the deadline, so the mixer's wait stays bounded.
  if (silence_ == 0) {
    awaitedUntil_ = arrived + kHope;
    questions_ = 0;
  }
  // After a jump back this place may be taken. Dropping the piece keeps the blocks in order and
  // apart.
  if (!blocks_.empty() && next_ < blocks_.back().start + blocks_.back().size) return;

  Block& block = blocks_.emplace_back(Block{next_, kPieceSize + stretch_, {}});
  std::ranges::copy(piece, block.samples.begin());
  // A block stretched by one repeats the last sample; in one shortened by one, mix stops before
  // it.
  block.samples.back() = piece.back();
  next_ += block.size;
  while (blocks_.front().start < next_ - kKept) blocks_.pop_front();
}

bool AudioSource::isLate(int64_t to, int64_t now) {
  const std::lock_guard lock(mutex_);
  // The wait ends only when the deadline has passed and five questions were asked: first asked at
  // 14 seconds with a deadline of 13, it still says yes five times.
  const int64_t certain = silence_ > 0 ? certain_ : next_;
  if (certain >= to || awaitedUntil_ == 0) return false;
  // Time alone says nothing: it also goes by while the whole program stands still.
  return ++questions_ <= kLeastQuestions || now < awaitedUntil_;
}

void AudioSource::giveUp() {
  const std::lock_guard lock(mutex_);
  awaitedUntil_ = 0;
}

// Adds to what is there, so a gap changes nothing. For the range 960 to 1440 and a block from 800
// to 1280, its samples 160 to 479 are added. A block reaching past the range stays for the next
// one.
void AudioSource::mix(int64_t from, std::span<int32_t> mix) {
  const std::lock_guard lock(mutex_);
  const int64_t to = from + int64_t(mix.size());
  for (const Block& block : blocks_) {
    const int64_t start = std::max(from, block.start), end = std::min(to, block.start + block.size);
    for (int64_t i = start; i < end; ++i) mix[i - from] += block.samples[i - block.start];
  }
  while (!blocks_.empty() && blocks_.front().start + blocks_.front().size <= to) blocks_.pop_front();
}

// On a canvas 1280 wide, x = -10 with w = 50 becomes 0 and 40; x = 1300 becomes 1280 with a width
// of 0, which callers skip.
Composer::Area Composer::clip(Area area) const {
  const int x = std::clamp(area.x, 0, width_), y = std::clamp(area.y, 0, height_);
  return {x, y, std::clamp(area.x + area.w, x, width_) - x, std::clamp(area.y + area.h, y, height_) - y};
}

void Composer::fill(Area area, uint32_t colour) {
  const auto [x, y, w, h] = clip(area);
  if (w > 0 && h > 0) libyuv::ARGBRect(canvas_.data(), width_ * 4, x, y, w, h, colour);
}

// The whole frame, as large as the tile allows, in its middle.
void Composer::drawVideo(const media::Frame& frame, const SceneTile& tile) {
  // A frame of 640 by 360 in a tile of 320 by 320 gets the scale 0.5, so 320 by 180, and lies 70
  // below the tile's top. Very flat frames keep at least one pixel.
  const double scale = std::min(double(tile.w) / frame.width, double(tile.h) / frame.height);
  const int w = std::max(1, int(frame.width * scale)), h = std::max(1, int(frame.height * scale));
  // I420 colour planes have half the size, rounded up so that an odd last column or row has colour
  // too.
  const int halfW = (w + 1) / 2, halfH = (h + 1) / 2;
  scaled_.resize(w * h + 2 * halfW * halfH);
  uint8_t *const y = scaled_.data(), *const u = y + w * h, *const v = u + halfW * halfH;
  libyuv::I420Scale(frame.plane[0], frame.stride[0], frame.plane[1], frame.stride[1], frame.plane[2], frame.stride[2],
                    frame.width, frame.height, y, w, u, halfW, v, halfW, w, h, libyuv::kFilterBox);
  picture_.resize(size_t(w) * h * 4);
  libyuv::I420ToARGB(y, w, u, halfW, v, halfW, picture_.data(), w * 4, w, h);

  // If a picture begins at x = -20, seen begins at 0, and copying starts at pixel 20 of each row.
  const Area whole{tile.x + (tile.w - w) / 2, tile.y + (tile.h - h) / 2, w, h}, seen = clip(whole);
  if (seen.w <= 0 || seen.h <= 0) return;
  libyuv::ARGBCopy(&picture_[((seen.y - whole.y) * w + seen.x - whole.x) * 4], w * 4,
                   &canvas_[(seen.y * width_ + seen.x) * 4], width_ * 4, seen.w, seen.h);
}

void Composer::alphaBlit(const Bitmap& bitmap, int left, int top) {
  const auto [x, y, w, h] = clip({left, top, bitmap.width, bitmap.height});
  if (w <= 0) return;
  for (int row = y; row < y + h; ++row) {
    const uint8_t* from = &bitmap.pixels[((row - top) * bitmap.width + x - left) * 4];
    uint8_t* to = &canvas_[(row * width_ + x) * 4];
    for (int i = 0; i < w; ++i, from += 4, to += 4) {
      // With alpha 128, 200 over 100 gives (200 * 128 + 100 * 127) / 255 = 150. The canvas keeps
      // its own alpha byte.
      const int alpha = from[3];
      for (int c = 0; c < 3; ++c) to[c] = (from[c] * alpha + to[c] * (255 - alpha)) / 255;
    }
  }
}

// Repaints everything, so nothing of the last picture remains. What is drawn later covers what
// came before: border over video, label over border, clock over all. The result is the canvas
// itself, which the next call overwrites.
const std::vector<uint8_t>& Composer::compose(const Scene& scene) {
  canvas_.resize(size_t(width_) * height_ * 4);
  fill({0, 0, width_, height_}, kCanvas);
  for (const SceneTile& tile : scene.tiles) {
    const auto [x, y, w, h] = Area{tile.x, tile.y, tile.w, tile.h};
    if (w <= 0 || h <= 0) continue;
    const media::FramePtr frame = tile.video ? tile.video->latest() : nullptr;
    fill({x, y, w, h}, frame && tile.share ? kShare : kTile);
    if (frame) drawVideo(*frame, tile);
    if (tile.speaking && !tile.share) {
      fill({x, y, w, kBorder}, kSpeaking);
      fill({x, y + h - kBorder, w, kBorder}, kSpeaking);
      fill({x, y, kBorder, h}, kSpeaking);
      fill({x + w - kBorder, y, kBorder, h}, kSpeaking);
    }
    if (tile.label) {
      alphaBlit(*tile.label, x + kLabelMargin, y + h - tile.label->height - kLabelMargin);
    }
  }
  if (scene.clock) alphaBlit(*scene.clock, width_ - scene.clock->width - kClockMargin, kClockMargin);
  return canvas_;
}

// `stereo` needs twice the length of `mix`. Clamping waits until all voices are added: 30000 +
// 10000 becomes 32767 instead of wrapping round.
void mixChunk(const Scene& scene, int64_t from, std::span<int32_t> mix, std::span<int16_t> stereo) {
  std::ranges::fill(mix, 0);
  for (const auto& source : scene.audio) source->mix(from, mix);
  for (size_t i = 0; i < mix.size(); ++i) {
    stereo[2 * i] = stereo[2 * i + 1] = std::clamp(mix[i], -32768, 32767);
  }
}

}  // namespace zunaro::localrec
