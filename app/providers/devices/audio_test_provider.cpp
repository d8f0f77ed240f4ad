/*
 * Runs the microphone test and plays the test sound. Sound arrives on the microphone's thread,
 * where Ear turns it into levels; look() collects them every 50 ms and puts them into the state.
 * Each way a test finishes goes through end(), which stops the timers and closes the microphone.
 */
#include "providers/devices/audio_test_provider.h"

#include "providers/devices/local_media_provider.h"
#include "services/ui_sound_service.h"

using namespace std::chrono_literals;

namespace app {

/// Hears on the thread of the microphone.
struct MicTestController::Ear {
  media::Processing processing;  // so that the bars show what others would hear
  media::Levels levels;
  std::mutex mutex;  // guards what follows
  std::vector<double> heard;

  void hear(const media::Piece& piece) {
    // A microphone always hears something, unless it is switched off.
    if (std::ranges::all_of(piece, [](int sample) { return sample == 0; })) return;
    // The piece is read-only, so a copy is cleaned. This happens outside the lock, which is needed
    // only for handing over the result.
    media::Piece cleaned = piece;
    processing.clean(cleaned);
    const auto& bars = levels.add(cleaned);
    const std::lock_guard lock(mutex);
    heard.assign(bars.begin(), bars.end());
  }
  std::vector<double> take() {
    const std::lock_guard lock(mutex);
    // Leaves nothing behind, so an empty result means that no sound has come since the last call.
    return std::exchange(heard, {});
  }
};

// For the microphone itself: cleaning is left to Ear, which has its own processing.
static std::shared_ptr<media::Processing> none() {
  auto processing = std::make_shared<media::Processing>();
  processing->enable(false);
  return processing;
}

MicTestController::MicTestController(std::chrono::milliseconds longest)
    : StateNotifier({}),
      longest_(longest),
      ear_(std::make_shared<Ear>()),
      microphone_(none(), [this](const media::DeviceError&) { end(true); }, "microphone-test") {}

void MicTestController::start(const std::optional<std::string>& deviceId) {
  set({.isRunning = true});
  deviceId_ = deviceId;
  const DeviceList& list = lists_->microphones->state();
  const auto chosen = std::ranges::find(list, deviceId.value_or(""), &Device::id);
  if (list.empty()) return end(true);
  spawn(listenTo(chosen == list.end() ? list.front() : *chosen));
}

void MicTestController::switchDevice(const std::optional<std::string>& deviceId) {
  if (state().isRunning && deviceId != deviceId_) start(deviceId);
}

Task<void> MicTestController::listenTo(Device device) {
  const auto isLatest = tests_.next();
  hearing_ = {};
  silence_.stop();  // it belonged to the former microphone
  // Levels left from the former microphone would make look() stop the new silence timer.
  ear_->take();
  try {
    co_await microphone_.use(std::move(device));
    // The test may have been stopped or started anew during a wait, so this is asked after each
    // one. A failure of an outdated test must not end the current one.
    if (isLatest()) co_await microphone_.turnOn();
  } catch (const media::DeviceError& error) {
    g_warning("Mic test: could not open the microphone: %s", error.what());
    if (isLatest()) end(true);
    co_return;
  }
  if (!isLatest()) co_return;
  // The tap shares ownership of the Ear instead of using the controller, as it is called on
  // another thread.
  hearing_ = microphone_.track()->tap([ear = ear_](const media::Piece& piece) { ear->hear(piece); });
  silence_.start(2s, [this] { end(true); });
  enough_.start(longest_, [this] { end(false); });
  look();
}

void MicTestController::look() {
  if (auto levels = ear_->take(); !levels.empty()) {
    silence_.stop();
    update([&](auto& now) { now.levels = std::move(levels); });
  }
  if (state().isRunning) looking_.start(50ms, [this] { look(); });
}

void MicTestController::end(bool unavailable) {
  // Comes first, so that a listenTo() still waiting for the device finds itself outdated and
  // starts no timers.
  tests_.drop();
  for (auto* timer : {&looking_, &silence_, &enough_}) timer->stop();
  hearing_ = {};
  microphone_.close();
  set({.levelUnavailable = unavailable});
}

Task<bool> playSpeakerTest() {
  const auto media = localMediaProvider();
  // Counts as a listener until the function returns. It must come before the state is read,
  // because hear() also picks the speakers anew.
  const auto hearing = media->hear();
  if (!media->state().speakers) co_return false;
  try {
    co_await media->speakers->use(*media->state().speakers);
  } catch (const media::DeviceError&) {
    co_return false;
  }
  uiSoundServiceProvider()->playNotification(*media->speakers);
  co_await sleepFor(2s);  // until it has been heard
  co_return true;
}

}  // namespace app
