// How the others will see the user, with the switches for camera and microphone.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class CameraPreview : public ui::Custom {
 public:
  /// In a wide window the switches lie on the picture, beside the way to backgrounds.
  CameraPreview(bool isWide, ui::Action onMicrophone, ui::Action onCamera, ui::Action onBackground);
  /// In a narrow one the page gives them a place.
  ui::El switches() const { return switches_; }
  /// `dimmed`: the meeting allows no microphone or no camera.
  void show(const PreMeetingPreferences& wishes, const LocalMediaState& media, bool microphoneDimmed,
            bool cameraDimmed);

 protected:
  int heightFor(int width) const override { return isWide_ ? int(width / 1.3507) : 269; }
  ui::Size minimum() const override { return {240, 178}; }

 private:
  const bool isWide_;
  VideoView* video_;
  BarButton *microphone_, *camera_;
  ui::El off_, switches_;
};

}  // namespace app
