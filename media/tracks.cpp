/*
 * Keeps a table of living tracks, so that they can be found by id, and hands pictures from a
 * track's maker to its takers. The table holds only weak pointers: whoever has the result of
 * create() keeps the track alive, and its destructor clears the entry. Without a gate, the last
 * picture is kept for taps that open later.
 */
#include "media/tracks.h"

#include <algorithm>
#include <unordered_map>

#include "media/gate.h"

namespace media {
namespace {

// There is one table for each type of track, so a video and an audio track may have the same id.
template <class Track>
struct Registry {
  std::mutex mutex;
  std::unordered_map<std::string, std::weak_ptr<Track>> tracks;

  // Never destroyed: tracks may outlive what runs at the end of the process.
  static Registry& instance() {
    static auto* const registry = new Registry;
    return *registry;
  }

  std::shared_ptr<Track> add(std::shared_ptr<Track> track) {
    const std::lock_guard lock(mutex);
    tracks[track->id()] = track;
    return track;
  }
  // A newer track may have taken the id.
  void remove(const std::string& id) {
    const std::lock_guard lock(mutex);
    const auto found = tracks.find(id);
    // Called from the track's destructor, when its own weak pointer has already expired.
    if (found != tracks.end() && found->second.expired()) tracks.erase(found);
  }
  std::shared_ptr<Track> find(const std::string& id) {
    const std::lock_guard lock(mutex);
    const auto found = tracks.find(id);
    // lock() gives null for a track that is just being destroyed but hasn't reached remove() yet.
    return found == tracks.end() ? nullptr : found->second.lock();
  }
};

}  // namespace

FrameBuffer::FrameBuffer(int w, int h, int64_t time) {
  // Rounded up for odd sizes: 5 x 3 pixels take 15 bytes for Y and 3 x 2 for U and V each, 27 in
  // all.
  const int halfWidth = (w + 1) / 2, halfHeight = (h + 1) / 2;
  width = w, height = h, timeUs = time;
  memory_ = std::make_unique_for_overwrite<uint8_t[]>(w * h + 2 * halfWidth * halfHeight);
  uint8_t* const y = memory_.get();
  plane = {y, y + w * h, y + w * h + halfWidth * halfHeight};
  stride = {w, halfWidth, halfWidth};
}

std::shared_ptr<VideoTrack> VideoTrack::create(std::string id, std::shared_ptr<Gate> gate) {
  return Registry<VideoTrack>::instance().add(
      std::shared_ptr<VideoTrack>(new VideoTrack(std::move(id), std::move(gate))));
}

VideoTrack::VideoTrack(std::string id, std::shared_ptr<Gate> gate) : id_(std::move(id)), gate_(std::move(gate)) {}

VideoTrack::~VideoTrack() { Registry<VideoTrack>::instance().remove(id_); }

Tap VideoTrack::tap(std::function<void(const FramePtr&)> take) {
  return takers_.add(std::move(take), [this](const auto& begin) {
    FramePtr last;  // read only now: what is pushed from here on comes by itself
    {
      const std::lock_guard lock(mutex_);
      last = last_;
    }
    if (last) begin(last);
  });
}

void VideoTrack::push(const FramePtr& frame) {
  if (gate_) {
    gate_->pass([&] { takers_.push(frame); });
    return;
  }
  {
    const std::lock_guard lock(mutex_);
    // Stored before the takers are called: a tap that opens meanwhile may get this picture twice,
    // but doesn't miss it.
    last_ = frame;
  }
  if (frame) takers_.push(frame);  // none: only the last one is forgotten
}

void VideoTrack::showIn(const void* place, int width, int height) {
  if (width && height)
    places_[place] = {width, height};
  else
    places_.erase(place);
  // Passes the function through onShown() and back, to have the sizes compared and told again.
  onShown(std::move(tellShown_));
}

void VideoTrack::onShown(std::function<void(int width, int height)> tell) {
  tellShown_ = std::move(tell);
  int width = 0, height = 0;
  // Width and height are compared separately: 640 x 360 and 300 x 400 give 640 x 400. With no
  // place left, nothing is told.
  for (const auto& [place, size] : places_) {
    width = std::max(width, size.first);
    height = std::max(height, size.second);
  }
  if (tellShown_ && width) tellShown_(width, height);
}

std::shared_ptr<AudioTrack> AudioTrack::create(std::string id) {
  return Registry<AudioTrack>::instance().add(std::shared_ptr<AudioTrack>(new AudioTrack(std::move(id))));
}

AudioTrack::~AudioTrack() { Registry<AudioTrack>::instance().remove(id_); }

std::shared_ptr<VideoTrack> TrackRegistry::video(const std::string& id) {
  return Registry<VideoTrack>::instance().find(id);
}

std::shared_ptr<AudioTrack> TrackRegistry::audio(const std::string& id) {
  return Registry<AudioTrack>::instance().find(id);
}

}  // namespace media
