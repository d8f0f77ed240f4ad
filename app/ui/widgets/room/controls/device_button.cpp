#include "ui/widgets/room/controls/device_button.h"

#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

DeviceButton::DeviceButton(media::Source device, int iconSize) : device_(device) {
  // Presses don't wait for each other: "off" mustn't wait until "on" has ended.
  const auto toggle = [this] { spawn(isMicrophone() ? toggleMicrophone(*this) : toggleCamera(*this)); };
  button_ = new BarButton(isMicrophone() ? "microphone" : "camera", {}, toggle, iconSize);
  setRoot(button_->root());
  watch(root(), media_, [this](const auto&) { refresh(); });
  watch(root(), room_, [this](const auto&) { refresh(); });
}

void DeviceButton::refresh() {
  const RoomState& room = room_->state();
  const LocalMediaState& media = media_->state();
  const bool isSent = isMicrophone() ? room.isMicrophoneEnabled() : room.isCameraEnabled();
  const bool isOn = isMicrophone() ? room.isMicrophoneEnabledForDisplay() : room.isCameraEnabledForDisplay();
  // The name says which device it is: who hears "Mute" thinks that nobody hears them.
  BarButton::Look look{.on = isOn,
                       .off = !isOn,
                       .dimmed = !isSent && !room.mayPublish(device_),
                       .busy = isMicrophone() ? media.microphonePending : media.cameraPending};
  if (isMicrophone()) {
    look.icon = isOn ? "mic" : "mic_off";
    look.name = texts.room_microphone;
    look.tip = isOn ? texts.room_mute : texts.room_unmute;
  } else {
    look.icon = isOn ? "videocam" : "videocam_off";
    look.name = texts.room_controlVideo;
  }
  if (look.busy) look.tip = texts.room_deviceSwitching;
  button_->show(look);
}

}  // namespace app
