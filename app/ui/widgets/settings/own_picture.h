// The user as the camera sees them, with the chosen background. It sends nothing to anybody else.
#pragma once

#include "l10n/texts.h"
#include "providers/devices/preview_camera_provider.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class OwnPicture : public ui::Custom {
 public:
  /// `missing`: what is said where there is no picture. `radius`: of its corners.
  explicit OwnPicture(std::string missing = texts.room_cameraOff, int radius = 12);
  /// Asks for the camera anew.
  void retry();

  double ratio = 1.6;  ///< of width to height, unless its place has a height of its own

 protected:
  int heightFor(int width) const override { return int(width / ratio); }
  ui::Size minimum() const override { return {160, 100}; }

 private:
  void refresh();
  void lookWhileSeen();

  const std::shared_ptr<PreviewCamera> camera_ = previewCameraProvider();
  std::optional<Subscription> looking_;  // keeps the camera on
  VideoView* const video_;
  const std::string otherwise_;  // the message where there is no better reason
  const ui::El reason_ = ui::paragraph("");
  ui::El missing_;
  const ui::El opening_ = ui::spinner();
};

}  // namespace app
