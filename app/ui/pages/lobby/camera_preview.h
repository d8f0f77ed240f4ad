// How the others will see the user, with the switches for camera and microphone.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class CameraPreview : public ui::Custom {
 public:
  /// In a wide window the switches lie on the picture, beside the button for backgrounds.
  CameraPreview(bool isWide, ui::Action onMicrophone, ui::Action onCamera, ui::Action onBackground);
  /// In a narrow window the page places the switches.
  ui::El switches() const { return switches_; }
  /// A switch is dimmed while the meeting doesn't allow its device.
  void show(const PreMeetingPreferences& wishes, const LocalMediaState& media, bool microphoneDimmed,
            bool cameraDimmed);
  /// In a narrow window: makes the picture lower by so many pixels, or higher if the number is negative.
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
