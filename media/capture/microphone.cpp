#include "media/capture/microphone.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <string>
#include <utility>

#include "media/capture/pipeline.h"
#include "media/capture/sounds.h"
#include "media/joint.h"
#include "media/priority.h"

using namespace std::chrono_literals;

namespace media {

/// From the device to the track, on a streaming thread: cleaned, measured, and past the gate.
class Microphone::Path {
 public:
  Path(std::shared_ptr<Processing> processing, std::string trackId)
      : track(AudioTrack::create(std::move(trackId))), processing_(std::move(processing)) {}

  const std::shared_ptr<AudioTrack> track;
  Gate gate;
  std::atomic<float> level = 0;
  std::atomic<bool> delivers = false;

  /// From now on, this source is heard and no other.
  void listenTo(int source) {
    const std::lock_guard lock(mutex_);
    source_ = source;
    heard_.cut();
    if (source) return;
    level = 0;
    sent_ = {};
    wasOn_ = false;
  }

  void arrive(int source, Piece& piece) {
    const std::lock_guard lock(mutex_);
    if (source != source_) return;
    delivers = true;
    heard_.apply(piece);  // before the processing, which would smear a step over several pieces
    processing_->clean(piece);
    const auto [low, high] = std::ranges::minmax(piece);
    level = std::max(std::max(-low, +high) / 32768.f, level * 0.9f);
    if (gate.pass([&] { send(piece, true); })) return;
    piece.fill(0);
    send(piece, false);
  }

 private:
  void send(Piece& piece, bool on) {
    if (std::exchange(wasOn_, on) != on) sent_.cut();
    sent_.apply(piece);
    track->push(piece);
  }

  const std::shared_ptr<Processing> processing_;
  std::mutex mutex_;  // guards what follows
  int source_ = 0;
  bool wasOn_ = false;
  Joint heard_, sent_;
};

/// An open device.
struct Microphone::Line {
  Line(int n, const Device& opened, GstElement* from, GstElement* to) : number(n), device(opened), pipeline(from, to) {}
  const int number;
  const Device device;
  Pipeline pipeline;
};

Microphone::Microphone(std::shared_ptr<Processing> processing, std::function<void(const DeviceError&)> lost,
                       std::string trackId)
    : lost_(std::move(lost)), path_(std::make_shared<Path>(std::move(processing), std::move(trackId))) {}

Microphone::~Microphone() { close(); }

const std::shared_ptr<AudioTrack>& Microphone::track() const { return path_->track; }
bool Microphone::isOn() const { return path_->gate.isOpen(); }
float Microphone::level() const { return path_->level; }

app::Task<void> Microphone::use(Device device) {
  const bool same = device == device_;
  device_ = std::move(device);
  if (opening_ && same)
    co_await opening_->future();
  else if ((current_ || next_) && !same)
    co_await open();
}

app::Task<void> Microphone::turnOn() {
  path_->gate.open();
  if (opening_)
    co_await opening_->future();
  else if (!current_)
    co_await open();
}

void Microphone::turnOff() { path_->gate.close(); }

void Microphone::close() {
  turnOff();
  watching_.stop();
  path_->listenTo(0);
  next_.reset();
  current_.reset();
  if (const auto waiting = std::exchange(opening_, std::nullopt)) waiting->complete();
}

app::Future<void> Microphone::open() try {
  static int lines = 0;
  next_ =
      std::make_unique<Line>(++lines, device_, openSoundDevice(device_),
                             parse("capsfilter caps=" + std::string(kSoundForm) + " ! appsink name=sink sync=false"));
  takeSound(next_->pipeline["sink"], [path = path_, line = next_->number](Piece& piece) { path->arrive(line, piece); });
  if (!opening_) opening_.emplace();
  next_->pipeline.start(
      [this] {
        current_ = std::move(next_);
        path_->listenTo(current_->number);
        watch();
        letSoundGoFirst();
        std::exchange(opening_, std::nullopt)->complete();
      },
      [this, line = next_.get()](const DeviceError& error) { onFailure(line, error); });
  return opening_->future();
} catch (const DeviceError&) {
  if (current_)
    device_ = current_->device;
  else
    close();
  throw;
}

// Drivers and sound servers sometimes break without telling.
void Microphone::watch() {
  path_->delivers = false;
  watching_.start(3s, [this] {
    if (path_->delivers) return watch();
    onFailure(current_.get(), {DeviceError::Reason::silent, "the microphone delivers nothing"});
  });
}

void Microphone::onFailure(const Line* line, const DeviceError& error) {
  if (line == current_.get()) {
    watching_.stop();
    current_.reset();
    if (next_) return;
    close();
    return lost_(error);
  }
  next_.reset();
  if (current_) device_ = current_->device;  // asked for again, the failed one is tried again
  const auto waiting = std::exchange(opening_, std::nullopt);
  if (!current_) close();
  waiting->fail(error);
}

}  // namespace media
