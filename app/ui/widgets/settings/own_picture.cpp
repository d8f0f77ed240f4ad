/*
 * Shows the preview camera's picture, with a message or a spinner in its place while there is
 * none. The subscription in looking_ is held while the widget is mapped and its window is not
 * hidden; what the camera then reports arrives through the watch and refresh().
 */
#include "ui/widgets/settings/own_picture.h"

#include "core/utils/window_activity.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

OwnPicture::OwnPicture(std::string missing, int radius)
    : video_(new VideoView({.radius = radius})), otherwise_(std::move(missing)) {
  missing_ = column(8, {icon("videocam_off", 36).align(kCenter), reason_.centered()});
  root()
      .css("camera-preview")
      .css("square", !radius)
      .id("own-picture")
      .add({video_->root(), missing_.align(kCenter, kCenter), opening_.align(kCenter, kCenter)});
  watch(root(), camera_, [this](const PreviewCameraState&) { refresh(); });
  for (const char* signal : {"map", "unmap"}) on(root(), signal, [this] { lookWhileSeen(); });
  watch(root(), windowHiddenProvider(), [this](bool) { lookWhileSeen(); });
}

// The subscription must go first, or lookWhileSeen() would find it in place and return. While the
// widget is not seen, no new one is taken.
void OwnPicture::retry() {
  looking_.reset();
  lookWhileSeen();
}

void OwnPicture::lookWhileSeen() {
  const bool isSeen = gtk_widget_get_mapped(root()) && !windowHiddenProvider()->state();
  // Several signals may tell of the same change, so nothing happens if the subscription already
  // matches.
  if (isSeen == looking_.has_value()) return;
  isSeen ? void(looking_ = camera_->look()) : looking_.reset();
}

void OwnPicture::refresh() {
  const PreviewCameraState& look = camera_->state();
  video_->setTrack(look.picture, localMediaProvider()->state().cameraIsFront());
  reason_.text(look.reason ? deviceErrorText({*look.reason, ""}, otherwise_) : otherwise_);
  missing_.visible(look.failed);
  opening_.visible(!look.picture && !look.failed);
}

}  // namespace app
