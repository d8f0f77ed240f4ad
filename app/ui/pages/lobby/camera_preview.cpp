#include "ui/pages/lobby/camera_preview.h"

#include "providers/plan_limits_provider.h"

using namespace ui;

namespace app {

constexpr int kRadius = 12;

CameraPreview::CameraPreview(Action onMicrophone, Action onCamera, Action onBackground) {
  video_ = new VideoView({.radius = kRadius});
  microphone_ = new BarButton("microphone", {}, std::move(onMicrophone));
  camera_ = new BarButton("camera", {}, std::move(onCamera));
  off_ = column(12, {icon("videocam_off", 40).align(kCenter), text(texts.room_cameraTurnedOff).align(kCenter)});
  const El sign = row(0, {icon("background_replace", 13)}).css("background-sign").align(kCenter, kCenter);
  const El background = pressable(row(8, {sign, text(texts.room_background)}), texts.room_background,
                                  "preview-background", std::move(onBackground))
                            .id("background")
                            .align(kCenter, kCenter);
  // It leads to all device settings, also where no background can run.
  watch(background, planAllowsVirtualBackgroundProvider(), [background](bool on) { background.visible(on); });
  const El switches = row(24, {microphone_->root(), camera_->root(), background});
  const El bar = column(0, {switches.align(kCenter)}).css("preview-bar").align(kFill, kEnd);
  root().css("camera-preview").add({video_->root(), off_.align(kCenter, kCenter), bar});
}

void CameraPreview::show(const PreMeetingPreferences& wishes, const LocalMediaState& media, bool microphoneDimmed,
                         bool cameraDimmed) {
  const bool heard = wishes.micEnabled, seen = wishes.cameraEnabled;
  microphone_->show({.icon = heard ? "mic" : "mic_off",
                     .name = heard ? texts.room_mute : texts.room_unmute,
                     .off = !heard,
                     .dimmed = microphoneDimmed});
  camera_->show({.icon = seen ? "videocam" : "videocam_off",
                 .name = media.cameraPending ? texts.room_deviceSwitching : texts.room_camera,
                 .on = seen,
                 .off = !seen,
                 .dimmed = cameraDimmed,
                 .busy = media.cameraPending});
  video_->setTrack(seen ? media.picture : nullptr, media.cameraIsFront());
  off_.visible(!seen);
}

}  // namespace app
