// The user's own camera, microphone and speakers.
//
//   const auto media = localMediaProvider();
//   capturing_ = media->capture();                  from now on they follow the user's wishes
//   co_await media->setCameraEnabled(true);
//   view_ = media::View(media->camera.track(), ...)
//
// What the user wishes is in preMeetingPreferencesProvider. Whatever changes there, or in the lists of devices, takes
// effect by itself: when a device is pulled out, another takes its place, and when it is plugged in again, it is used
// again.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "core/utils/unseen.h"
#include "media/capture/camera.h"
#include "media/capture/microphone.h"
#include "media/playout/speakers.h"
#include "providers/devices/pre_meeting_provider.h"
#include "services/background_effect_service.h"
#include "services/device_service.h"
#include "services/wake_up.h"
#include "toolkit/async/catch_up.h"

namespace app {

/// How the microphone's sound is treated: made clear, or left as it is.
enum class MicMode { noiseRemoval, originalSound };
inline Provider<ValueNotifier<MicMode>> micModeProvider{Keep::always};

/// A device in use that is not there any more. The code that has told the user sets this back to nothing.
struct DeviceGone {
  Device::Kind kind{};
  std::string label;
  std::optional<std::string> replacementLabel;
  bool operator==(const DeviceGone&) const = default;
};
inline Provider<ValueNotifier<std::optional<DeviceGone>>> deviceGoneProvider{Keep::always};

/// Counts how often the others stopped hearing the microphone, though it was on, and nothing helped.
inline Provider<ValueNotifier<int>> micRepairFailedProvider{Keep::always};

/// A device that the user wants, but that gives nothing. Not set while a call such as setCameraEnabled() waits for the
/// device: the call throws the error. The code that has told the user sets this back to nothing.
struct DeviceFailed {
  Device::Kind kind{};
  media::DeviceError::Reason reason{};
  bool operator==(const DeviceFailed&) const = default;
};
inline Provider<ValueNotifier<std::optional<DeviceFailed>>> deviceFailedProvider{Keep::always};

/// The speakers that could not be used, until the user has been told.
inline Provider<ValueNotifier<std::optional<std::string>>> audioOutputErrorProvider{Keep::always};

struct LocalMediaState {
  // Which devices are used, or would be.
  std::optional<Device> camera, microphone, speakers;
  /// The lobby or a meeting has the camera on, or is about to: nothing else may open it.
  bool cameraShared = false;
  // A device is being opened or changed.
  bool cameraPending = false, microphonePending = false;
  /// What the others see: the camera's own pictures, or what an effect makes of them.
  std::shared_ptr<media::VideoTrack> picture;

  /// Whether it faces the user, who then sees themselves as in a mirror.
  bool cameraIsFront() const { return !camera || DeviceService::cameraLabelIsFront(camera->name); }
  bool operator==(const LocalMediaState&) const = default;
};

class LocalMedia : public StateNotifier<LocalMediaState> {
 public:
  LocalMedia();

  /// As long as anybody keeps the result, the devices are on as the user wishes; then they are
  /// closed at once.
  Subscription capture();
  /// The same for the speakers alone: for a film, a test or a ring outside meetings.
  Subscription hear();

  // Off takes effect at once, on takes a moment; the last call counts. They throw media::DeviceError when the device
  // gives nothing, and then it is off.
  Task<void> setCameraEnabled(bool enabled);
  Task<void> setMicrophoneEnabled(bool enabled);
  /// For when a host turns a device off, or the permission is gone. Somebody who presses the button at that very moment
  /// still saw it on, so the press doesn't turn it on again.
  void turnOffByOthers(Device::Kind kind);
  Task<void> toggleCamera() { return setCameraEnabled(!preferences_->state().cameraEnabled); }
  Task<void> toggleMicrophone() { return setMicrophoneEnabled(!preferences_->state().micEnabled); }

  // An empty id stands for the system's default. If the device fails, the former one stays chosen. Choosing a headset's
  // microphone also brings its speakers, unless the user has chosen others.
  Task<void> switchCameraDevice(std::string id);
  Task<void> switchMicrophoneDevice(std::string id);
  /// False if they can't be used; audioOutputErrorProvider then says so, too.
  Task<bool> switchAudioOutputDevice(std::string id);

  /// Holds for the next meetings, too. Completes when the effect is seen. If it fails, the former effect stays, and
  /// backgroundEffectFailuresProvider counts up.
  Task<void> setBackgroundEffect(BackgroundEffect effect);

  /// For sound servers and drivers that have lost their streams, which happens above all while the computer sleeps.
  /// After it wakes up, this is called by itself.
  void reopenSound();

  const std::shared_ptr<media::Processing> processing = std::make_shared<media::Processing>();
  media::Camera camera;
  media::Microphone microphone;
  const std::shared_ptr<media::Speakers> speakers;

 private:
  using Clock = std::chrono::steady_clock;
  /// Brings one kind of device to what the user wants by now, one step after another.
  struct Settling {
    Task<void> (LocalMedia::*apply)();
    bool LocalMediaState::* pending = nullptr;
    std::optional<std::string> PreMeetingPreferences::* chosen = nullptr;
    CatchUp steps;
    std::exception_ptr failure = nullptr;  // since the user last wished something
    bool retrying = false;
    Unseen taken;                       // others have just turned the device off: see turnOffByOthers()
    int asking = 0, choosing = 0;       // how many wait for an answer, and how many of them for another device
    std::optional<std::string> former;  // the device that was chosen before
    // Devices that gave nothing, and are left alone for a while; and why the last one did.
    std::vector<std::string> failed;
    std::exception_ptr reason = nullptr;

    bool hasFailed(const std::string& id) const { return std::ranges::count(failed, id) > 0; }
  };

  Subscription count(int& users);
  bool isHeard() const { return users_ || hearers_; }
  void follow();
  void followIn(std::chrono::milliseconds time);
  void reportGone(const LocalMediaState& former);
  void lookForSpeakers();
  void hurry(const LocalMediaState& former);
  bool takeAnother(Settling& kind, const std::string& failed);
  void tell(const Settling& kind, Device::Kind device, media::DeviceError::Reason reason);

  template <class T>
  void wish(T PreMeetingPreferences::* field, T value, Settling& kind);
  /// Waits until the device is as the user wishes. Throws if it failed.
  Task<void> settled(Settling& kind);
  Task<void> settle(Settling& kind);
  Task<void> step(Settling& kind);
  Task<void> applyEffect();
  Task<void> applyCamera();
  Task<void> applyMicrophone();
  Task<void> applySpeakers();
  Task<void> tryTwice(Task<void> (LocalMedia::*open)(media::Device), media::Device device);
  bool wantsCamera(const std::optional<media::Device>& device) const;
  Task<void> openCamera(media::Device device);
  Task<void> openMicrophone(media::Device device);
  Task<void> choose(std::string id, Settling& kind);

  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> preferences_ = preMeetingPreferencesProvider();
  const std::shared_ptr<DeviceLists> lists_ = deviceListsProvider();
  const std::shared_ptr<BackgroundEffectService> effects_ = backgroundEffectServiceProvider();
  const std::shared_ptr<ValueNotifier<MicMode>> micMode_ = micModeProvider();
  int users_ = 0, hearers_ = 0;
  std::optional<Device> smallPictures_;  // a camera that gives nothing in full size
  Settling settlingEffect_{&LocalMedia::applyEffect};
  Settling settlingCamera_{&LocalMedia::applyCamera, &LocalMediaState::cameraPending,
                           &PreMeetingPreferences::cameraDeviceId};
  Settling settlingMicrophone_{&LocalMedia::applyMicrophone, &LocalMediaState::microphonePending,
                               &PreMeetingPreferences::micDeviceId};
  Settling settlingSpeakers_{&LocalMedia::applySpeakers, nullptr, &PreMeetingPreferences::audioOutputDeviceId};
  Clock::time_point seenAt_, heardAt_;  // when camera and microphone were last known to work
  std::optional<std::string> headset_;  // whose speakers are used because its microphone was chosen
  std::optional<Device> lastGone_;      // the device that the user was just told of
  bool toldMissing_ = false;            // the user knows that there are no speakers
  Timer reopening_, forgiving_, forgetting_, missing_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<LocalMedia> localMediaProvider{Keep::always};

}  // namespace app
