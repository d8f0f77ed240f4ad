// The user as the camera sees them, with the chosen background. Nobody else sees it because of this.
#pragma once

#include "providers/preview_camera_provider.h"
#include "ui/widgets/room/video_view.h"

namespace app {

class OwnPicture : public ui::Custom {
 public:
  OwnPicture();

 protected:
  int heightFor(int width) const override { return int(width / 1.6); }
  ui::Size minimum() const override { return {160, 100}; }

 private:
  void refresh();

  const std::shared_ptr<PreviewCamera> camera_ = previewCameraProvider();
  const Subscription looking_ = camera_->look();
  VideoView* video_ = new VideoView({.radius = 12});
  ui::El missing_;
};

}  // namespace app
