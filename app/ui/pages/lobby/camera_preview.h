// How the others will see the user, with the switches for camera and microphone.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class CameraPreview : public ui::Custom {
 public:
  CameraPreview(ui::Action onMicrophone, ui::Action onCamera, ui::Action onBackground);
  /// `dimmed`: the meeting allows no microphone or no camera.
  void show(const PreMeetingPreferences& wishes, const LocalMediaState& media, bool microphoneDimmed,
            bool cameraDimmed);

 protected:
  int heightFor(int width) const override { return int(width / 1.3507); }
  ui::Size minimum() const override { return {240, 178}; }

 private:
  VideoView* video_;
  BarButton *microphone_, *camera_;
  ui::El off_;
};

}  // namespace app
