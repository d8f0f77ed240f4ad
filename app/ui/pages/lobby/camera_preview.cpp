#include "ui/pages/lobby/camera_preview.h"

#include "providers/plan_limits_provider.h"

using namespace ui;

namespace app {

CameraPreview::CameraPreview(bool isWide, Action onMicrophone, Action onCamera, Action onBackground) : isWide_(isWide) {
  video_ = new VideoView({.radius = isWide ? 12 : 20});
  microphone_ = new BarButton("microphone", {}, std::move(onMicrophone));
  camera_ = new BarButton("camera", {}, std::move(onCamera));
  off_ = column(12, {icon("videocam_off", 40).align(kCenter), text(texts.room_cameraTurnedOff).align(kCenter)});
  root().css("camera-preview").add({video_->root(), off_.align(kCenter, kCenter)});
  switches_ = row(isWide ? 24 : 2, {microphone_->root(), camera_->root()}).css("preview-pills", !isWide).align(kCenter);
  if (!isWide) return;
  const El sign = row(0, {icon("background_replace", 13)}).css("background-sign").align(kCenter, kCenter);
  const El background = pressable(row(8, {sign, text(texts.room_background)}), texts.room_background,
                                  "preview-background", std::move(onBackground))
                            .id("background")
                            .align(kCenter, kCenter);
  // The button leads to all device settings, so it is there even where no background can run.
  watch(background, planAllowsVirtualBackgroundProvider(), [background](bool on) { background.visible(on); });
  root().add(column(0, {switches_.add(background)}).css("preview-bar").align(kFill, kEnd));
}

void CameraPreview::show(const PreMeetingPreferences& wishes, const LocalMediaState& media, bool microphoneDimmed,
                         bool cameraDimmed) {
  const bool heard = wishes.micEnabled, seen = wishes.cameraEnabled;
  microphone_->show({.icon = heard ? "mic" : "mic_off",
                     .name = texts.room_microphone,
                     .on = heard,
                     .off = !heard,
                     .dimmed = microphoneDimmed});
  camera_->show({.icon = seen ? "videocam" : "videocam_off",
                 .name = texts.room_camera,
                 .tip = media.cameraPending ? texts.room_deviceSwitching : "",
                 .on = seen,
                 .off = !seen,
                 .dimmed = cameraDimmed,
                 .busy = media.cameraPending});
  microphone_->root().enabled(isWide_ || heard || media.microphone);
  camera_->root().enabled(isWide_ || seen || media.camera);
  video_->setTrack(seen ? media.picture : nullptr, media.cameraIsFront());
  off_.visible(!seen);
}

void CameraPreview::giveWay(int tooHigh) {
  const int height = std::clamp(height_ - tooHigh, kLowest, kHighest);
  if (std::exchange(height_, height) != height) gtk_widget_queue_resize(root());
}

}  // namespace app
