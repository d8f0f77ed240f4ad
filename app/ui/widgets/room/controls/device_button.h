// Turns the user's microphone or camera on and off, in the controls bar and in the mini window.
#pragma once

#include "providers/room/room_provider.h"
#include "ui/widgets/room/controls/bar_button.h"

namespace app {

class DeviceButton : public ui::Component {
 public:
  explicit DeviceButton(media::Source device, int iconSize = BarButton::kIconSize);

 private:
  void refresh();
  bool isMicrophone() const { return device_ == media::Source::microphone; }

  const media::Source device_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  BarButton* button_;
};

}  // namespace app
