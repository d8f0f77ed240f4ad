// The strip of controls below a meeting.
#pragma once

#include "providers/room/room_provider.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/room/controls/device_menu.h"

namespace app {

class MeetingControlsBar : public ui::Component {
 public:
  /// In a narrow window, the header has the `leave` button.
  MeetingControlsBar(std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView, ui::El leave);

 private:
  void refresh();

  Task<void> chooseMicrophone();
  Task<void> chooseCamera();
  Task<void> use(DeviceChoice choice);
  Task<void> run(Task<void> action, const std::string& failure);

  const std::string meetingId_;
  const std::shared_ptr<ValueNotifier<bool>> speakerView_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  BarButton* view_;
  ui::El microphoneMenu_, cameraMenu_;
};

}  // namespace app
