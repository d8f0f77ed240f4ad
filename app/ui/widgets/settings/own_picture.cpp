#include "ui/widgets/settings/own_picture.h"

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

OwnPicture::OwnPicture() {
  missing_ = column(8, {icon("videocam_off", 36).align(kCenter), text(texts.room_cameraOff).align(kCenter)});
  root().css("camera-preview").id("own-picture").add({video_->root(), missing_.align(kCenter, kCenter)});
  watch(root(), camera_, [this](const PreviewCameraState&) { refresh(); });
}

void OwnPicture::refresh() {
  const PreviewCameraState& look = camera_->state();
  video_->setTrack(look.picture, localMediaProvider()->state().cameraIsFront());
  missing_.visible(look.failed);
}

}  // namespace app
