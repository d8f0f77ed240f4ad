#include "providers/devices/local_media_provider.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace app {
namespace {

using media::DeviceError;
using Reason = DeviceError::Reason;

// Sound servers get restarted, and plugs come loose.
constexpr auto kPatience = 10s;

constexpr media::PictureFormat kFullSize{1280, 720, 30}, kSmallSize{640, 480, 20};

std::optional<Device> listed(const std::optional<std::string>& id, const DeviceList& list) {
  const auto found = id ? std::ranges::find(list, *id, &Device::id) : list.end();
  return found == list.end() ? std::nullopt : std::optional(*found);
}

}  // namespace

LocalMedia::LocalMedia()
    : StateNotifier({}),
      // Often the list of devices shows a moment later what happened.
      camera([this](const DeviceError&) {
        seenAt_ = Clock::now();
        followIn(500ms);
      }),
      microphone(processing,
                 [this](const DeviceError&) {
                   heardAt_ = Clock::now();
                   followIn(500ms);
                 }),
      speakers(std::make_shared<media::Speakers>(processing, [this](const DeviceError&) { followIn(500ms); })) {
  update([this](auto& now) { now.picture = camera.track(); });
  preferences_->update([this](auto& wishes) { wishes.backgroundEffect = effects_->loadSavedEffect(); });
  const auto changed = [this](const auto&) { follow(); };
  subscriptions_.push_back(preferences_->listen(changed));
  for (const auto& list : {lists_->cameras, lists_->microphones, lists_->speakers})
    subscriptions_.push_back(list->listen(changed));
  const auto treat = [this](MicMode mode) { processing->enable(mode == MicMode::noiseRemoval); };
  treat(micMode_->state());
  subscriptions_.push_back(micMode_->listen(treat));
  subscriptions_.push_back(wakeUpProvider()->listen([this](int) { reopenSound(); }));
  follow();
}

Subscription LocalMedia::capture() {
  if (!users_) seenAt_ = heardAt_ = {};  // what worked in the last meeting may not work now
  return count(users_);
}

Subscription LocalMedia::hear() { return count(hearers_); }

Subscription LocalMedia::count(int& users) {
  ++users;
  follow();
  return Subscription([this, &users, alive = lifetime()] {
    if (!*alive) return;
    --users;
    follow();
  });
}

void LocalMedia::follow() {
  const auto former = state();
  const auto& wishes = preferences_->state();
  const auto &cameras = lists_->cameras->state(), &microphones = lists_->microphones->state(),
             &outputs = lists_->speakers->state();
  // A device that is plugged in again gets another chance.
  for (const auto& [kind, list] : {std::pair(&settlingMicrophone_, &microphones), {&settlingSpeakers_, &outputs}})
    std::erase_if(kind->failed, [&](const std::string& id) { return !listed(id, *list); });
  // What was chosen; while it isn't there or gives nothing, what comes closest; without a choice, the system's
  // default.
  const auto sound = [](const auto& id, const DeviceList& list, const Settling& kind, auto pickClosest) {
    DeviceList good = list;
    std::erase_if(good, [&](const Device& device) { return kind.hasFailed(device.id); });
    if (good.empty()) good = list;
    return listed(id, good).or_else(
        [&] { return id || good.empty() ? pickClosest(good) : std::optional(good.front()); });
  };
  update([&](auto& now) {
    now.cameraShared = users_ && wishes.cameraEnabled;
    now.camera = listed(wishes.cameraDeviceId, cameras).or_else([&] {
      return listed(DeviceService::defaultCameraDeviceId(cameras), cameras);
    });
    now.microphone =
        sound(wishes.micDeviceId, microphones, settlingMicrophone_, DeviceService::pickPreferredAudioInput);
    now.speakers =
        sound(wishes.audioOutputDeviceId, outputs, settlingSpeakers_, DeviceService::pickPreferredAudioOutput);
    if (const auto worn = listed(headset_, outputs);
        worn && !wishes.audioOutputDeviceId && !settlingSpeakers_.hasFailed(worn->id))
      now.speakers = worn;
  });
  lookForSpeakers();

  // Off is off before anything else happens.
  if (!users_ || !wishes.cameraEnabled) camera.turnOff();
  if (!users_ || !wishes.micEnabled) microphone.turnOff();
  spawn(settle(settlingEffect_));
  if (!users_) microphone.close();
  if (!isHeard()) return speakers->close();
  if (users_) reportGone(former);
  hurry(former);
  spawn(settle(settlingSpeakers_));
  if (!users_) return;
  for (auto* kind : {&settlingCamera_, &settlingMicrophone_}) spawn(settle(*kind));
}

void LocalMedia::followIn(std::chrono::milliseconds time) {
  if (!reopening_.running()) reopening_.start(time, [this] { follow(); });
}

void LocalMedia::reportGone(const LocalMediaState& former) {
  // A headset is one thing for its user, and one notice will do, though its halves go one after the other.
  const auto report = [this](const std::optional<Device>& gone, const DeviceList& list,
                             const std::optional<Device>& next) {
    if (!gone || std::ranges::count(list, *gone)) return false;
    if (lastGone_ && DeviceService::sameAudioHardware(*lastGone_, *gone)) return true;
    lastGone_ = gone;
    forgetting_.start(2s, [this] { lastGone_.reset(); });
    deviceGoneProvider()->set(
        DeviceGone{.kind = gone->kind,
                   .label = DeviceService::displayLabel(*gone, list),
                   .replacementLabel = next ? std::optional(DeviceService::displayLabel(*next, list)) : std::nullopt});
    return true;
  };
  report(former.microphone, lists_->microphones->state(), state().microphone) ||
      report(former.speakers, lists_->speakers->state(), state().speakers) ||
      report(former.camera, lists_->cameras->state(), state().camera);
}

void LocalMedia::lookForSpeakers() {
  if (!users_ || state().speakers) {
    missing_.stop();
    toldMissing_ = false;
  } else if (!toldMissing_ && !missing_.running()) {
    // At the start, and while a sound server is restarted, there are none for a moment.
    missing_.start(3s, [this] {
      toldMissing_ = true;
      tell(settlingSpeakers_, Device::Kind::speaker, Reason::gone);
    });
  }
}

/// If another device is wanted by now, nobody waits for the former one to open.
void LocalMedia::hurry(const LocalMediaState& former) {
  const auto quietly = [](Task<void> opening) -> Task<void> {
    try {
      co_await opening;
    } catch (const DeviceError&) {  // whoever waits for the device hears of it, too
    }
  };
  const auto& now = state();
  if (now.microphone && now.microphone != former.microphone) spawn(quietly(microphone.use(*now.microphone)));
  if (now.speakers && now.speakers != former.speakers) spawn(quietly(speakers->use(*now.speakers)));
  if (now.camera && now.camera != former.camera && camera.isOn()) spawn(quietly(camera.turnOn(*now.camera, kFullSize)));
}

/// Leaves a device that gives nothing alone for a while. False if there is nothing else to try.
bool LocalMedia::takeAnother(Settling& kind, const std::string& failed) {
  if (kind.hasFailed(failed)) return false;  // it was only tried again because there is no other
  kind.failed.push_back(failed);
  kind.reason = std::current_exception();
  forgiving_.start(kPatience, [this] {
    for (auto* each : {&settlingCamera_, &settlingMicrophone_, &settlingSpeakers_}) each->failed.clear();
    follow();
  });
  preferences_->update([&](auto& wishes) {
    if (kind.choosing && wishes.*kind.chosen == failed) wishes.*kind.chosen = kind.former;
  });
  follow();
  const auto& next = &kind == &settlingCamera_       ? state().camera
                     : &kind == &settlingMicrophone_ ? state().microphone
                                                     : state().speakers;
  return next && !kind.hasFailed(next->id);
}

void LocalMedia::tell(const Settling& kind, Device::Kind device, Reason reason) {
  if (!kind.asking) deviceFailedProvider()->set(DeviceFailed{device, reason});
}

// ---- From wishes to devices

template <class T>
void LocalMedia::wish(T PreMeetingPreferences::* field, T value, Settling& kind) {
  kind.failure = nullptr;
  preferences_->update([&](auto& wishes) { wishes.*field = std::move(value); });
}

Task<void> LocalMedia::settled(Settling& kind) {
  ++kind.asking;
  co_await settle(kind);
  --kind.asking;
  if (kind.failure) std::rethrow_exception(kind.failure);
}

Task<void> LocalMedia::settle(Settling& kind) {
  return kind.steps.run([this, &kind] { return step(kind); });
}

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
  pending(kind.retrying);
}

Task<void> LocalMedia::applyEffect() {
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

/// Another program may just be letting go of the device.
Task<void> LocalMedia::tryTwice(Task<void> (LocalMedia::*open)(Device), Device device) {
  try {
    co_return co_await (this->*open)(device);
  } catch (const DeviceError& error) {
    g_message("[devices] %s; trying again", error.what());
  }
  co_await sleepFor(400ms);
  co_await (this->*open)(device);
}

bool LocalMedia::wantsCamera(const std::optional<Device>& device) const {
  return users_ && preferences_->state().cameraEnabled && state().camera == device;
}

Task<void> LocalMedia::openCamera(Device device) {
  const auto isMeant = [&] { return wantsCamera(device); };
  if (smallPictures_ != device && isMeant() && !co_await within(3s, camera.turnOn(device, kFullSize)) && isMeant()) {
    g_message("[devices] no pictures in full size from %s", device.name.c_str());
    smallPictures_ = device;
  }
  if (smallPictures_ == device && isMeant()) co_await camera.turnOn(device, kSmallSize);
}

Task<void> LocalMedia::openMicrophone(Device device) {
  if (users_ && state().microphone == device) co_await microphone.use(device);
}

Task<void> LocalMedia::applyCamera() {
  if (!wantsCamera(state().camera)) co_return;
  if (camera.isOn()) {
    seenAt_ = Clock::now();
  } else {
    co_await settle(settlingEffect_);  // before anybody sees what is behind the user
  }
  const auto device = state().camera;
  try {
    if (!device) throw DeviceError(Reason::gone, "no camera");
    co_await tryTwice(&LocalMedia::openCamera, *device);
  } catch (const DeviceError& error) {
    if (!wantsCamera(device)) co_return;  // another one has its turn now
    settlingCamera_.retrying = device && !settlingCamera_.choosing && Clock::now() - seenAt_ < kPatience;
    if (settlingCamera_.retrying) {
      followIn(500ms);
      throw;
    }
    if (device && takeAnother(settlingCamera_, device->id)) co_return;
    preferences_->update([](auto& wishes) { wishes.cameraEnabled = false; });
    if (device) tell(settlingCamera_, Device::Kind::camera, error.reason);
    throw;
  }
}

Task<void> LocalMedia::applyMicrophone() {
  if (!users_) co_return;
  if (microphone.isOn()) heardAt_ = Clock::now();
  const auto device = state().microphone;
  // There is no other one, and nobody wants to be heard: no reason to try it again.
  if (device && settlingMicrophone_.hasFailed(device->id) && !preferences_->state().micEnabled) co_return;
  try {
    // It is changed also while muted, so that the next word comes from the right one.
    if (device)
      co_await tryTwice(&LocalMedia::openMicrophone, *device);
    else
      microphone.close();
    if (!users_ || !preferences_->state().micEnabled) co_return;
    if (!device) throw DeviceError(Reason::gone, "no microphone");
    co_await microphone.turnOn();
  } catch (const DeviceError& error) {
    if (state().microphone != device) co_return;  // another one has its turn now
    const bool wanted = users_ && preferences_->state().micEnabled, wasHeard = heardAt_ != Clock::time_point();
    settlingMicrophone_.retrying = wanted && !microphone.isOn() && wasHeard && Clock::now() - heardAt_ < kPatience;
    if (settlingMicrophone_.retrying) {
      followIn(500ms);
      throw;
    }
    if (device && takeAnother(settlingMicrophone_, device->id)) co_return;
    if (!wanted || microphone.isOn()) throw;  // only a change failed
    settlingMicrophone_.failed.clear();
    preferences_->update([](auto& wishes) { wishes.micEnabled = false; });
    if (wasHeard)
      micRepairFailedProvider()->update([](int& count) { ++count; });
    else if (device)
      tell(settlingMicrophone_, Device::Kind::microphone, error.reason);
    throw;
  }
}

Task<void> LocalMedia::applySpeakers() {
  const auto device = state().speakers;
  if (!isHeard() || !device) co_return;
  try {
    co_await speakers->use(*device);
  } catch (const DeviceError&) {
    if (state().speakers != device) co_return;
    // Somebody who wears a headset doesn't want to hear a loudspeaker instead, unless they are just changing from it.
    if (settlingSpeakers_.choosing && takeAnother(settlingSpeakers_, device->id)) co_return;
    followIn(2s);
    throw;
  }
}

// ---- What the user asks for

// Whoever turns a device on wants to know at once if it doesn't work. Turning off is done at once: it neither waits for
// the device, nor hears of its failure.
Task<void> LocalMedia::setCameraEnabled(bool enabled) {
  seenAt_ = {};
  enabled = enabled && !settlingCamera_.taken;
  wish(&PreMeetingPreferences::cameraEnabled, enabled, settlingCamera_);
  if (enabled) co_await settled(settlingCamera_);
}

Task<void> LocalMedia::setMicrophoneEnabled(bool enabled) {
  heardAt_ = {};
  enabled = enabled && !settlingMicrophone_.taken;
  wish(&PreMeetingPreferences::micEnabled, enabled, settlingMicrophone_);
  if (enabled) co_await settled(settlingMicrophone_);
}

void LocalMedia::turnOffByOthers(Device::Kind kind) {
  const bool isCamera = kind == Device::Kind::camera;
  const auto isOn = isCamera ? &PreMeetingPreferences::cameraEnabled : &PreMeetingPreferences::micEnabled;
  if (!(preferences_->state().*isOn)) return;
  (isCamera ? settlingCamera_ : settlingMicrophone_).taken.begin();
  preferences_->update([isOn](auto& wishes) { wishes.*isOn = false; });
}

Task<void> LocalMedia::switchCameraDevice(std::string id) {
  smallPictures_.reset();
  co_await choose(std::move(id), settlingCamera_);
}

Task<void> LocalMedia::switchMicrophoneDevice(std::string id) {
  const auto chosen = listed(id, lists_->microphones->state());
  co_await choose(std::move(id), settlingMicrophone_);
  // Somebody who puts on a headset and chooses its microphone wants to hear with it, too.
  const auto other = chosen ? DeviceService::counterpartFor(*chosen, lists_->speakers->state()) : std::nullopt;
  headset_ = other ? std::optional(other->id) : std::nullopt;
  follow();
}

Task<bool> LocalMedia::switchAudioOutputDevice(std::string id) {
  headset_.reset();
  try {
    co_await choose(id, settlingSpeakers_);
    co_return true;
  } catch (const DeviceError&) {
    audioOutputErrorProvider()->set(std::move(id));
  }
  co_return false;
}

Task<void> LocalMedia::choose(std::string id, Settling& kind) {
  if (!kind.choosing++) kind.former = preferences_->state().*kind.chosen;
  kind.failed.clear();
  kind.failure = nullptr;
  preferences_->update([&](auto& wishes) { wishes.*kind.chosen = id.empty() ? std::nullopt : std::optional(id); });
  follow();  // even if it was chosen already, and failed
  std::exception_ptr failure;
  try {
    co_await settled(kind);
  } catch (const DeviceError&) {
    failure = std::current_exception();
  }
  --kind.choosing;
  if (!failure && kind.hasFailed(id)) failure = kind.reason;
  if (!failure) co_return;
  preferences_->update([&](auto& wishes) {
    if (wishes.*kind.chosen == id) wishes.*kind.chosen = kind.former;
  });
  std::rethrow_exception(failure);
}

Task<void> LocalMedia::setBackgroundEffect(BackgroundEffect effect) {
  effects_->saveEffect(effect);
  wish(&PreMeetingPreferences::backgroundEffect, std::move(effect), settlingEffect_);
  co_await settled(settlingEffect_);
}

void LocalMedia::reopenSound() {
  if (!isHeard()) return;
  microphone.close();
  speakers->close();
  follow();
}

}  // namespace app
