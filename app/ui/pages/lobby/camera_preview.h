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
  /// In a narrow window: the picture gets lower by what the page is too high, or gets back what it has left.
  void giveWay(int tooHigh);

 protected:
  int heightFor(int width) const override { return isWide_ ? int(width / 1.3507) : height_; }
  ui::Size minimum() const override { return {240, kLowest}; }

 private:
  static constexpr int kLowest = 178, kHighest = 269;
  const bool isWide_;
  int height_ = kHighest;
  VideoView* video_;
  BarButton *microphone_, *camera_;
  ui::El off_, switches_;
};

}  // namespace app
