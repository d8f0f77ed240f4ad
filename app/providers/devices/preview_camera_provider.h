// Shows users themselves, with the chosen camera and background, even while nobody else sees them.
//
//   looking_ = previewCameraProvider()->look();         until it ends
//   watch(root(), previewCameraProvider(), [this](const PreviewCameraState& look) { video_->setTrack(look.picture); });
#pragma once

#include "providers/devices/local_media_provider.h"

namespace app {

struct PreviewCameraState {
  std::shared_ptr<media::VideoTrack> picture;
  bool failed = false;  ///< there is no camera, or it gives nothing
  std::optional<media::DeviceError::Reason> reason = {};
  bool operator==(const PreviewCameraState&) const = default;
};

/// While the others see the user, it shows the same picture. Otherwise it opens the camera for itself, and lets go of
/// it as soon as the user turns it on for the others.
class PreviewCamera : public StateNotifier<PreviewCameraState> {
 public:
  PreviewCamera();
  Subscription look();
  /// For when no picture comes though the camera is open: it counts as failed until somebody looks again.
  void giveUp();

 private:
  void follow();
  bool isAlone() const { return lookers_ && !media_->state().cameraShared && media_->state().camera; }
  Task<void> step();
  Task<void> open();

  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> wishes_ = preMeetingPreferencesProvider();
  BackgroundEffectService effects_{BackgroundEffectService::defaultFolder(), "preview-with-effect"};
  int lookers_ = 0;
  CatchUp steps_;
  std::vector<Subscription> subscriptions_;
  media::Camera camera_;
};
inline Provider<PreviewCamera> previewCameraProvider{Keep::always};

}  // namespace app
