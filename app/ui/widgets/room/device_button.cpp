#include "ui/widgets/room/device_button.h"

#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

DeviceButton::DeviceButton(media::Source device, int iconSize) : device_(device) {
  button_ = new BarButton(isMicrophone() ? "microphone" : "camera", {}, [this] { return toggle(); }, iconSize);
  setRoot(button_->root());
  watch(root(), media_, [this](const auto&) { refresh(); });
  watch(root(), room_, [this](const auto&) { refresh(); });
}

bool DeviceButton::isSent() const {
  return isMicrophone() ? room_->state().isMicrophoneEnabled() : room_->state().isCameraEnabled();
}

bool DeviceButton::mayTurnOn() const {
  const RoomState& room = room_->state();
  return (room.token && room.token->host) || !room.self() || room.self()->permissions.allows(device_);
}

void DeviceButton::refresh() {
  const RoomState& room = room_->state();
  const LocalMediaState& media = media_->state();
  const bool isOn = isMicrophone() ? room.isMicrophoneEnabledForDisplay() : room.isCameraEnabledForDisplay();
  BarButton::Look look{.off = !isOn,
                       .dimmed = !isSent() && !mayTurnOn(),
                       .busy = isMicrophone() ? media.microphonePending : media.cameraPending};
  if (isMicrophone()) {
    look.icon = isOn ? "mic" : "mic_off";
    look.name = isOn ? texts.room_mute : texts.room_unmute;
  } else {
    look.icon = isOn ? "videocam" : "videocam_off";
    look.name = texts.room_controlVideo;
    look.on = isOn;
  }
  if (look.busy) look.name = texts.room_deviceSwitching;
  button_->show(look);
}

Task<void> DeviceButton::toggle() {
  if (!isSent() && !mayTurnOn()) {
    showAppToast(root(), isMicrophone() ? texts.room_audioDisabledByHost : texts.room_videoDisabledByHost);
  } else if (isMicrophone()) {
    co_await runRoomAction(*this, media_->toggleMicrophone(), texts.room_unableToUpdateMicrophone);
  } else {
    co_await runRoomAction(*this, media_->toggleCamera(), texts.room_unableToUpdateCamera);
  }
}

}  // namespace app
