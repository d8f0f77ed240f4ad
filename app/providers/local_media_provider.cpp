/*
 * Brings the devices to what the user wishes and what is plugged in. Changes in either lead to
 * follow(), which picks the devices, turns off at once what isn't wanted, and starts settling the
 * rest. Each kind of device has a Settling of its own, whose steps call an apply method that reads
 * the wishes afresh. The public setters only change a wish and then wait in settled(). An apply
 * method that fails may set a wish back, which leads to follow() again.
 */
#include "providers/local_media_provider.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace app {
namespace {

using media::DeviceError;

using Clock = std::chrono::steady_clock;

// Sound servers get restarted, and plugs come loose.
constexpr auto kPatience = 10s;

constexpr media::PictureFormat kFullSize{1280, 720, 30}, kSmallSize{640, 480, 20};

// Nothing if there is no id or the device isn't in the list, so that callers can go on with
// or_else().
std::optional<Device> listed(const std::optional<std::string>& id, const DeviceList& list) {
  const auto found = id ? std::ranges::find(list, *id, &Device::id) : list.end();
  return found == list.end() ? std::nullopt : std::optional(*found);
}

}  // namespace

LocalMedia::LocalMedia()
    : StateNotifier({}),
      // Often the list of devices says a moment later what happened.
      camera([this](const DeviceError&) { followIn(500ms); }),
      microphone(processing,
                 [this](const DeviceError&) {
                   heardAt_ = Clock::now();
                   followIn(500ms);
                 }),
      speakers(std::make_shared<media::Speakers>(processing, [this](const DeviceError&) { followIn(500ms); })) {
  update([this](auto& now) { now.picture = camera.track(); });
  // The saved effect gets into the wishes before anybody listens to them, and so before the first
  // follow() settles it.
  preferences_->update([this](auto& wishes) { wishes.backgroundEffect = effects_->loadSavedEffect(); });
  const auto changed = [this](const auto&) { follow(); };
  subscriptions_.push_back(preferences_->listen(changed));
  for (const auto& list : {lists_->cameras, lists_->microphones, lists_->speakers})
    subscriptions_.push_back(list->listen(changed));
  subscriptions_.push_back(
      micMode_->listen([this](MicMode mode) { processing->enable(mode == MicMode::noiseRemoval); }));
  subscriptions_.push_back(wakeUpProvider()->listen([this](int) { reopenSound(); }));
  follow();
}

// Users are counted, so the devices close when the last subscription ends. A subscription may
// outlive this object, which is why it looks at the lifetime before it touches a member.
Subscription LocalMedia::capture() {
  ++users_;
  follow();
  return Subscription([this, alive = lifetime()] {
    if (!*alive) return;
    --users_;
    follow();
  });
}

// Safe to repeat at any time, since it works out everything from the current wishes and lists. It
// doesn't wait for the devices: the steps it spawns do.
void LocalMedia::follow() {
  const auto former = state();
  const auto& wishes = preferences_->state();
  const auto &cameras = lists_->cameras->state(), &microphones = lists_->microphones->state(),
             &outputs = lists_->speakers->state();
  // What was chosen; while it isn't there, what comes closest; without a choice, the system's
  // default.
  const auto sound = [](const auto& id, const DeviceList& list, auto pickClosest) {
    // An empty list goes to pickClosest even without a choice, because front() needs at least one
    // entry.
    return listed(id, list).or_else(
        [&] { return id || list.empty() ? pickClosest(list) : std::optional(list.front()); });
  };
  update([&](auto& now) {
    now.camera = listed(wishes.cameraDeviceId, cameras).or_else([&] {
      return listed(DeviceService::defaultCameraDeviceId(cameras), cameras);
    });
    now.microphone = sound(wishes.micDeviceId, microphones, DeviceService::pickPreferredAudioInput);
    now.speakers = sound(wishes.audioOutputDeviceId, outputs, DeviceService::pickPreferredAudioOutput);
    // Who puts on a headset and chooses its microphone wants to hear with it, too.
    if (!wishes.audioOutputDeviceId && wishes.micDeviceId && now.microphone)
      if (auto other = DeviceService::counterpartFor(*now.microphone, outputs)) now.speakers = std::move(other);
  });

  // Off is off before anything else happens.
  if (!users_ || !wishes.cameraEnabled) camera.turnOff();
  if (!users_ || !wishes.micEnabled) microphone.turnOff();
  // Settled without users, too, since applyEffect() is also what releases the effect.
  spawn(settle(settlingEffect_));
  if (!users_) {
    microphone.close();
    speakers->close();
    return;
  }
  reportGone(former);
  for (auto* kind : {&settlingCamera_, &settlingMicrophone_, &settlingSpeakers_}) spawn(settle(*kind));
}

// A running timer is left as it is, so a burst of errors leads to a single follow(). If 500 ms are
// running and 2 s are asked for, it comes after the 500 ms.
void LocalMedia::followIn(std::chrono::milliseconds time) {
  if (!reopening_.running()) reopening_.start(time, [this] { follow(); });
}

void LocalMedia::reportGone(const LocalMediaState& former) {
  const auto report = [](const std::optional<Device>& gone, const DeviceList& list, const std::optional<Device>& next) {
    // Only a device missing from its list is gone. One that the user has merely switched away from
    // is still listed, and nothing is told.
    if (!gone || std::ranges::count(list, *gone)) return false;
    deviceGoneProvider()->set(
        DeviceGone{.kind = gone->kind,
                   .label = DeviceService::displayLabel(*gone, list),
                   .replacementLabel = next ? std::optional(DeviceService::displayLabel(*next, list)) : std::nullopt});
    return true;
  };
  // A headset is one thing for its user: one notice will do.
  report(former.microphone, lists_->microphones->state(), state().microphone) ||
      report(former.speakers, lists_->speakers->state(), state().speakers) ||
      report(former.camera, lists_->cameras->state(), state().camera);
}

// ---- From wishes to devices

template <class T>
Task<void> LocalMedia::wish(T PreMeetingPreferences::* field, T value, Settling& kind) {
  // Cleared before the update, because the update can already start a step through follow(), and
  // the failure of that step must be kept for settled().
  kind.failure = nullptr;
  preferences_->update([&](auto& wishes) { wishes.*field = std::move(value); });
  return settled(kind);
}

Task<void> LocalMedia::settled(Settling& kind) {
  co_await settle(kind);
  if (kind.failure) std::rethrow_exception(kind.failure);
}

Task<void> LocalMedia::settle(Settling& kind) {
  return kind.steps.run([this, &kind] { return step(kind); });
}

// Errors of a device are stored and not thrown, because steps started by follow() have nobody who
// would catch them; settled() throws them to those who wait.
Task<void> LocalMedia::step(Settling& kind) {
  const auto pending = [&](bool value) {
    if (kind.pending) update([&](auto& now) { now.*kind.pending = value; });
  };
  pending(true);
  kind.retrying = false;
  try {
    co_await (this->*kind.apply)();
  } catch (const DeviceError& error) {
    g_message("[devices] %s", error.what());
    kind.failure = std::current_exception();
  }
  // While applyMicrophone() is going to try again, the device stays pending between the tries.
  pending(kind.retrying);
}

Task<void> LocalMedia::applyEffect() {
  // Copied, because the wish may change during the wait. If the user asks for A and then for B
  // while A is being applied, the comparison below fails, and the result of A doesn't overwrite B.
  const BackgroundEffect wanted = preferences_->state().backgroundEffect;
  if (users_)
    co_await effects_->apply(camera.track()->id(), wanted);
  else
    co_await effects_->release();
  update([this](auto& now) { now.picture = effects_->track() ?: camera.track(); });
  // What is shown as chosen is what the others see.
  if (users_ && preferences_->state().backgroundEffect == wanted)
    preferences_->update([this](auto& wishes) { wishes.backgroundEffect = effects_->inForce(); });
}

Task<void> LocalMedia::applyCamera() {
  // Asked again before each opening, because the user may have turned the camera off during a
  // wait.
  const auto wanted = [this] { return users_ && preferences_->state().cameraEnabled; };
  if (!wanted()) co_return;
  if (!camera.isOn()) {
    co_await previewCaptureReleaseProvider()->release();
    co_await settle(settlingEffect_);  // before anybody sees what is behind the user
  }
  try {
    const auto device = state().camera;
    if (!device) throw DeviceError(DeviceError::Reason::gone, "no camera");
    // If there are no pictures within 3 s, the device is remembered and opened in the small size.
    // Later steps then go straight to the small size, without waiting 3 s again.
    if (smallPictures_ != device && wanted() && !co_await within(3s, camera.turnOn(*device, kFullSize))) {
      g_message("[devices] no pictures in full size from %s", device->name.c_str());
      smallPictures_ = device;
    }
    if (smallPictures_ == device && wanted()) co_await camera.turnOn(*device, kSmallSize);
  } catch (const DeviceError&) {
    // With the wish left on, every later follow() would try the failing camera again.
    preferences_->update([](auto& wishes) { wishes.cameraEnabled = false; });
    throw;
  }
}

Task<void> LocalMedia::applyMicrophone() {
  if (!users_) co_return;
  if (microphone.isOn()) heardAt_ = Clock::now();
  try {
    // It is changed also while muted, so that the next word comes from the right one.
    const auto device = state().microphone;
    if (device)
      co_await microphone.use(*device);
    else
      microphone.close();
    // While muted, the device is only made ready.
    if (!users_ || !preferences_->state().micEnabled) co_return;
    if (!device) throw DeviceError(DeviceError::Reason::gone, "no microphone");
    co_await microphone.turnOn();
  } catch (const DeviceError&) {
    if (microphone.isOn()) throw;  // only a change failed: the former device is still heard
    const bool wasHeard = heardAt_ != Clock::time_point();
    // If it was last heard at second 100 and opening fails at 104, 4 s are less than kPatience:
    // the wish stays on and another try follows. At 110 the patience is over, the wish goes off
    // and the failure is counted. Right after setMicrophoneEnabled() heardAt_ is zero, so the
    // first failure ends it, uncounted.
    settlingMicrophone_.retrying = wasHeard && Clock::now() - heardAt_ < kPatience;
    if (settlingMicrophone_.retrying) {
      followIn(500ms);
    } else {
      preferences_->update([](auto& wishes) { wishes.micEnabled = false; });
      if (wasHeard) micRepairFailedProvider()->update([](int& count) { ++count; });
    }
    throw;
  }
}

Task<void> LocalMedia::applySpeakers() {
  if (!users_ || !state().speakers) co_return;
  try {
    co_await speakers->use(*state().speakers);
  } catch (const DeviceError&) {
    // There is no wish to turn off for speakers, so the tries go on for as long as they fail and
    // somebody uses the devices.
    followIn(2s);
    throw;
  }
}

// ---- What the user asks for

Task<void> LocalMedia::setCameraEnabled(bool enabled) {
  return wish(&PreMeetingPreferences::cameraEnabled, enabled, settlingCamera_);
}

Task<void> LocalMedia::setMicrophoneEnabled(bool enabled) {
  heardAt_ = {};  // whoever turns it on wants to know at once if it doesn't work
  return wish(&PreMeetingPreferences::micEnabled, enabled, settlingMicrophone_);
}

// A camera chosen anew gets another chance in full size, even if it is the same one.
Task<void> LocalMedia::switchCameraDevice(std::string id) {
  smallPictures_.reset();
  return choose(&PreMeetingPreferences::cameraDeviceId, std::move(id), settlingCamera_);
}

Task<void> LocalMedia::switchMicrophoneDevice(std::string id) {
  return choose(&PreMeetingPreferences::micDeviceId, std::move(id), settlingMicrophone_);
}

Task<bool> LocalMedia::switchAudioOutputDevice(std::string id) {
  try {
    // The id is passed as a copy, since the error below still needs it.
    co_await choose(&PreMeetingPreferences::audioOutputDeviceId, id, settlingSpeakers_);
    co_return true;
  } catch (const DeviceError&) {
    audioOutputErrorProvider()->set(std::move(id));
  }
  co_return false;
}

// An empty id becomes no choice at all. If "b" is chosen after "a" and fails, "a" is put back into
// the wishes, which makes follow() pick it again, and the caller gets the error.
Task<void> LocalMedia::choose(ChosenId field, std::string id, Settling& kind) {
  const auto former = preferences_->state().*field;
  try {
    co_await wish(field, id.empty() ? std::nullopt : std::optional(id), kind);
  } catch (const DeviceError&) {
    preferences_->update([&](auto& wishes) { wishes.*field = former; });
    throw;
  }
}

// Saved for the next start, when the constructor reads it into the wishes.
Task<void> LocalMedia::setBackgroundEffect(BackgroundEffect effect) {
  effects_->saveEffect(effect);
  return wish(&PreMeetingPreferences::backgroundEffect, std::move(effect), settlingEffect_);
}

// The wishes stay untouched, so follow() opens the sound again just as it was, and a muted
// microphone stays muted. Without users both are closed already.
void LocalMedia::reopenSound() {
  if (!users_) return;
  microphone.close();
  speakers->close();
  follow();
}

}  // namespace app
