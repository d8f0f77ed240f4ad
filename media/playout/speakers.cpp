#include "media/playout/speakers.h"

#include <gst/app/gstappsrc.h>
#include <gst/audio/gstaudiobasesink.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <mutex>
#include <span>
#include <utility>
#include <vector>

#include "media/capture/pipeline.h"
#include "media/capture/sounds.h"
#include "media/joint.h"
#include "media/priority.h"

using namespace std::chrono_literals;

namespace media {
namespace {

constexpr int kPiece = kSampleRate / 100;

/// The sound of one track on its way to the speakers. Any thread; nobody waits long.
///
/// Sound comes by the computer's clock, and the speakers take it by their own, both unevenly. So this watches how much
/// is in hand. What was never needed for half a second is only delay, and is worked off by playing up to 1% faster.
/// When the sound in hand runs short, it is played slower.
class Voice {
 public:
  void push(const Piece& piece) {
    const std::lock_guard lock(mutex_);
    if (waiting_.size() > kSampleRate / 5) waiting_.clear();  // nobody plays it
    waiting_.insert(waiting_.end(), piece.begin(), piece.end());
  }

  /// Adds the next piece.
  void mix(std::span<float, kPiece> into) {
    constexpr int kReserve = kPiece / 2, kWindow = 50, kTooLate = kSampleRate / 10;
    const std::lock_guard lock(mutex_);
    Piece piece{};
    const int take = kPiece + stretch_, left = static_cast<int>(waiting_.size()) - take - 1;
    const bool starved = left < (starved_ ? kPiece : 0);
    if (std::exchange(starved_, starved) != starved) joint_.cut();
    if (!starved) {
      for (int i = 0; i < kPiece; ++i) {
        const float at = static_cast<float>(i) * take / kPiece;
        const int before = static_cast<int>(at);
        piece[i] = clip(std::lerp(waiting_[before], waiting_[before + 1], at - before));
      }
      waiting_.erase(waiting_.begin(), waiting_.begin() + take);
      lowest_ = std::min(lowest_, left);
      if (++pieces_ >= kWindow) {
        if (lowest_ > kTooLate) {
          waiting_.erase(waiting_.begin(), waiting_.begin() + lowest_ - kReserve);
          joint_.cut();
          lowest_ = kReserve;
        }
        stretch_ = std::clamp((lowest_ - kReserve) / kWindow, -4, 4);
        lowest_ = std::numeric_limits<int>::max();
        pieces_ = 0;
      }
    }
    joint_.apply(piece);
    for (int i = 0; i < kPiece; ++i) into[i] += piece[i];
  }

 private:
  std::mutex mutex_;
  std::vector<int16_t> waiting_;
  Joint joint_;
  bool starved_ = true;
  int stretch_ = 0, lowest_ = std::numeric_limits<int>::max(), pieces_ = 0;
};

/// A sound of the program's own.
struct Cue {
  Speakers::Sound sound;
  size_t heard = 0;
  Joint joint{};

  void restart() {
    heard = 0;
    joint.cut();
  }
  /// Adds the next piece. False if that was the last.
  bool mix(std::span<float, kPiece> into) {
    Piece piece{};
    const size_t count = std::min(piece.size(), sound->size() - heard);
    std::copy_n(sound->begin() + heard, count, piece.begin());
    heard += count;
    joint.apply(piece);
    for (int i = 0; i < kPiece; ++i) into[i] += piece[i];
    return heard < sound->size();
  }
};

}  // namespace

/// Everybody's sound as one, for the device that asks for it.
class Speakers::Mixer {
 public:
  explicit Mixer(std::shared_ptr<Processing> shared) : processing(std::move(shared)) {}

  const std::shared_ptr<Processing> processing;

  void add(std::weak_ptr<Voice> voice) {
    const std::lock_guard lock(mutex_);
    voices_.push_back(std::move(voice));
  }
  void add(Sound sound) {
    const std::lock_guard lock(mutex_);
    for (auto& cue : cues_)
      if (cue.sound == sound) return cue.restart();
    cues_.push_back({std::move(sound)});
  }
  void playOn(int line) {
    const std::lock_guard lock(mutex_);
    line_ = line;
    if (!line) cues_.clear();
  }

  /// Nothing if another device plays now.
  std::optional<Piece> next(int line) {
    const std::lock_guard lock(mutex_);
    if (line != line_) return std::nullopt;
    std::array<float, kPiece> sum{};
    const auto gone = std::erase_if(voices_, [&](const auto& voice) {
      const auto held = voice.lock();
      if (held) held->mix(sum);
      return !held;
    });
    if (gone) joint_.cut();  // perhaps in the middle of a word
    std::erase_if(cues_, [&](auto& cue) { return !cue.mix(sum); });
    // Turned down before voices add up to too much, and up again within a second.
    constexpr float kLoudest = 32000;
    const auto [low, high] = std::ranges::minmax(sum);
    const float before = gain_, allowed = kLoudest / std::max({-low, high, 1.f});
    gain_ = std::min({1.f, allowed, gain_ + 0.01f});
    const auto tooLoud = std::ranges::find_if(sum, [&](float s) { return std::abs(s) * before > kLoudest; });
    const float change = std::clamp<float>(tooLoud - sum.begin(), 1, 48);
    Piece piece;
    for (int i = 0; i < kPiece; ++i) piece[i] = clip(sum[i] * std::lerp(before, gain_, std::min(1.f, i / change)));
    joint_.apply(piece);
    return piece;
  }

 private:
  std::mutex mutex_;  // guards what follows
  std::vector<std::weak_ptr<Voice>> voices_;
  std::vector<Cue> cues_;
  Joint joint_;
  float gain_ = 1;
  int line_ = 0;
};

/// An open device. It asks for each piece when it has room for it, so that its clock sets the pace
/// and nothing piles up.
struct Speakers::Line {
  Line(int n, GstElement* from, GstElement* to) : number(n), pipeline(from, to) {}
  const int number;
  Pipeline pipeline;

  struct Feed {
    std::shared_ptr<Mixer> mixer;
    int line;
    GstElement* sink;
    Joint joint{};
    bool playing = false;

    void operator()(GstAppSrc* source) {
      const auto next = mixer->next(line);
      if (std::exchange(playing, next.has_value()) != playing) joint.cut();
      auto piece = next.value_or(Piece{});
      joint.apply(piece);
      gst_app_src_push_buffer(source, gst_buffer_new_memdup(piece.data(), sizeof piece));
      if (next) mixer->processing->played(piece, delay());
    }

    // What the device has taken so far will have been heard when its clock gets there.
    int delay() const {
      auto* base = GST_AUDIO_BASE_SINK(sink);
      const auto taken = base->next_sample * 1000 / kSampleRate;
      const auto heard = gst_audio_clock_get_time(GST_AUDIO_CLOCK(base->provided_clock)) / GST_MSECOND;
      return static_cast<int>(taken - heard);
    }
  };
};

Speakers::Speakers(std::shared_ptr<Processing> processing, std::function<void(const DeviceError&)> lost)
    : lost_(std::move(lost)), mixer_(std::make_shared<Mixer>(std::move(processing))) {}

Speakers::~Speakers() { close(); }

app::Task<void> Speakers::use(Device device) {
  if (device == device_ && (current_ || next_)) {
    if (opening_) co_await opening_->future();
    co_return;
  }
  static int lines = 0;
  GstElement* sink = openSoundDevice(device);
  device_ = std::move(device);
  next_ = std::make_unique<Line>(
      ++lines, parse("appsrc name=source format=time max-buffers=1 caps=" + std::string(kSoundForm)), sink);
  GstAppSrcCallbacks callbacks{};
  callbacks.need_data = [](GstAppSrc* source, guint, gpointer feed) { (*static_cast<Line::Feed*>(feed))(source); };
  gst_app_src_set_callbacks(GST_APP_SRC(next_->pipeline["source"]), &callbacks,
                            new Line::Feed{mixer_, next_->number, sink},
                            [](gpointer feed) { delete static_cast<Line::Feed*>(feed); });
  if (!opening_) opening_.emplace();
  next_->pipeline.start(
      [this] {
        former_ = std::exchange(current_, std::move(next_));
        mixer_->playOn(current_->number);
        letSoundGoFirst();
        fading_.start(200ms, [this] { former_.reset(); });
        std::exchange(opening_, std::nullopt)->complete();
      },
      [this, line = next_.get()](const DeviceError& error) { onEnd(line, error); });
  co_await opening_->future();
}

void Speakers::onEnd(const Line* line, const DeviceError& error) {
  if (line == former_.get()) return former_.reset();
  if (line == current_.get()) {
    current_.reset();
    if (!next_) lost_(error);
    return;
  }
  next_.reset();
  device_ = {};  // whatever plays now, it isn't this one
  std::exchange(opening_, std::nullopt)->fail(error);
}

void Speakers::close() {
  mixer_->playOn(0);
  fading_.stop();
  next_.reset();
  current_.reset();
  former_.reset();
  if (const auto waiting = std::exchange(opening_, std::nullopt)) waiting->complete();
}

Tap Speakers::play(AudioTrack& track) {
  const auto voice = std::make_shared<Voice>();
  mixer_->add(voice);
  letSoundGoFirst();  // the room has its threads for sound by now
  return track.tap([voice](const Piece& piece) { voice->push(piece); });
}

void Speakers::play(Sound sound) { mixer_->add(std::move(sound)); }

}  // namespace media
