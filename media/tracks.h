// Pictures and sounds on their way from whoever makes them (a camera, a microphone, somebody else
// in the room, an effect) to whoever wants them (tiles, the room, an effect, the recorder).
//
//   const auto track = media::TrackRegistry::video(id);   // null if there is no such track
//   tap_ = track->tap([this](const media::FramePtr& frame) { ... });
//
// Everything here may be used from any thread. The functions given to tap() run on the thread of
// whoever makes the track, one call at a time. They delay everybody else's pictures, so work that
// takes longer than a few milliseconds belongs on a thread of its own, and they must not wait for
// the main thread, which may be waiting for them.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

namespace media {

class Gate;

/// A picture in planar 4:2:0 (I420), upright, shared by all its takers and never written to. It may be the camera's own
/// memory: keeping more than two or three of them stops the camera.
struct Frame {
  int width = 0, height = 0;
  std::array<const uint8_t*, 3> plane{};  // Y, U, V; the last two have half the size, rounded up
  std::array<int, 3> stride{};
  int64_t timeUs = 0;  // when it was taken, by g_get_monotonic_time()
};
using FramePtr = std::shared_ptr<const Frame>;

/// A new picture. Its maker fills the planes, and from then on shares it as a FramePtr.
class FrameBuffer : public Frame {
 public:
  FrameBuffer(int width, int height, int64_t timeUs);
  uint8_t* data(int number) { return const_cast<uint8_t*>(plane[number]); }

 private:
  std::unique_ptr<uint8_t[]> memory_;
};

/// All sound has one form: 48 kHz, one channel, 16 bits, in pieces of 10 ms.
constexpr int kSampleRate = 48000;
using Piece = std::array<int16_t, kSampleRate / 100>;

namespace detail {

struct Taker {
  virtual ~Taker() = default;
  virtual void release() = 0;
};

template <class Item>
class Takers;

}  // namespace detail

/// A tap is open as long as this lives. Once it is gone, its function isn't running any more and
/// won't be called again; so it must not be dropped from inside that function.
class [[nodiscard]] Tap {
 public:
  Tap() = default;
  Tap(Tap&&) = default;
  Tap& operator=(Tap&& other) noexcept {
    Tap(std::move(other)).taker_.swap(taker_);
    return *this;
  }
  ~Tap() {
    if (taker_) taker_->release();
  }
  explicit operator bool() const { return taker_ != nullptr; }

 private:
  template <class Item>
  friend class detail::Takers;
  explicit Tap(std::shared_ptr<detail::Taker> taker) : taker_(std::move(taker)) {}

  std::shared_ptr<detail::Taker> taker_;
};

namespace detail {

/// All taps of a track. Each has a lock of its own, so that closing one waits for nobody else's call.
template <class Item>
class Takers {
 public:
  using Take = std::function<void(const Item&)>;

  /// `begin`, if any, is called once with `take`: what it hands over comes before anything that is pushed later.
  Tap add(Take take, const std::function<void(const Take&)>& begin = nullptr) {
    auto entry = std::make_shared<Entry>();
    entry->take = std::move(take);
    const std::lock_guard busy(entry->mutex);
    {
      const std::lock_guard lock(mutex_);
      std::erase_if(entries_, [](const auto& old) { return old.use_count() == 1; });
      entries_.push_back(entry);
    }
    if (begin) begin(entry->take);
    return Tap(std::move(entry));
  }

  void push(const Item& item) {
    std::vector<std::shared_ptr<Entry>> entries;
    {
      const std::lock_guard lock(mutex_);
      entries = entries_;
    }
    for (const auto& entry : entries) {
      const std::lock_guard busy(entry->mutex);
      if (entry->take) entry->take(item);
    }
  }

 private:
  struct Entry : Taker {
    std::mutex mutex;  // held while `take` runs
    Take take;

    void release() override {
      Take last;  // destroyed outside the lock, with all that it holds
      const std::lock_guard lock(mutex);
      last.swap(take);
    }
  };

  std::mutex mutex_;
  std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace detail

/// Moving pictures: a camera, a screen, what an effect makes of a camera, or what somebody else in
/// the room sends.
class VideoTrack {
 public:
  /// As long as the track lives, TrackRegistry finds it by this id, and no longer any older one. `gate` is that of the
  /// user's camera or screen, if the pictures come from there: they pass only while it is open.
  static std::shared_ptr<VideoTrack> create(std::string id, std::shared_ptr<Gate> gate = nullptr);
  /// A track for what an effect makes of these pictures. It has the same gate: nothing passes while the camera is off.
  std::shared_ptr<VideoTrack> processed(std::string id) const { return create(std::move(id), gate_); }
  ~VideoTrack();
  VideoTrack(const VideoTrack&) = delete;

  const std::string& id() const { return id_; }

  /// Of a remote track the last picture comes at once, on this thread: a still screen is sent only
  /// now and then.
  Tap tap(std::function<void(const FramePtr&)> take);
  /// For its maker only, from one thread at a time.
  /// Null lets a track without a gate forget its last picture; no tap hears of it.
  void push(const FramePtr& frame);

  // Main thread: how large it is shown, so that nobody sends more than is seen.

  /// The size in pixels at which `place` shows it; 0 when it no longer does.
  void showIn(const void* place, int width, int height);
  /// For its maker, who is told the largest of these sizes.
  void onShown(std::function<void(int width, int height)> tell);

 private:
  VideoTrack(std::string id, std::shared_ptr<Gate> gate);

  const std::string id_;
  const std::shared_ptr<Gate> gate_;
  std::mutex mutex_;
  FramePtr last_;  // only kept without a gate: a camera's memory must be free once it is off
  detail::Takers<FramePtr> takers_;
  std::map<const void*, std::pair<int, int>> places_;
  std::function<void(int width, int height)> tellShown_;
};

/// Sound: the microphone (silence while it is off), or what somebody else in the room sends.
class AudioTrack {
 public:
  /// Registered as a VideoTrack is.
  static std::shared_ptr<AudioTrack> create(std::string id);
  ~AudioTrack();
  AudioTrack(const AudioTrack&) = delete;

  const std::string& id() const { return id_; }

  Tap tap(std::function<void(const Piece&)> take) { return takers_.add(std::move(take)); }
  /// For its maker only, from one thread at a time.
  void push(const Piece& piece) { takers_.push(piece); }

 private:
  explicit AudioTrack(std::string id) : id_(std::move(id)) {}

  const std::string id_;
  detail::Takers<Piece> takers_;
};

/// Every living track of the process, local and remote, for the program and the application module
/// alike. A remote track's id is its sid in the room.
class TrackRegistry {
 public:
  static std::shared_ptr<VideoTrack> video(const std::string& id);
  static std::shared_ptr<AudioTrack> audio(const std::string& id);
};

}  // namespace media
