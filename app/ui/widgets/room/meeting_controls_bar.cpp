#include "ui/widgets/room/meeting_controls_bar.h"

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/chat/chat_button.h"
#include "ui/widgets/room/device_button.h"
#include "ui/widgets/room/leave_button.h"
#include "ui/widgets/room/more_button.h"
#include "ui/widgets/room/participants_button.h"
#include "ui/widgets/room/react_button.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/share_button.h"

using namespace ui;

namespace app {

using media::Source;

MeetingControlsBar::MeetingControlsBar(std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView,
                                       Action onLeave)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  microphoneMenu_ = barChevron("microphone-menu", texts.room_selectMicrophone, [this] { return chooseMicrophone(); });
  cameraMenu_ = barChevron("camera-menu", texts.room_selectCamera, [this] { return chooseCamera(); });
  view_ = new BarButton("view", {}, [this] {
    if (room_->state().screenSharers.empty()) speakerView_->set(!speakerView_->state());
  });
  leave_ = make<LeaveButton>(meetingId_, std::move(onLeave));

  const El devices =
      row(0, {make<DeviceButton>(Source::microphone), microphoneMenu_, make<DeviceButton>(Source::camera), cameraMenu_})
          .align(kStart, kCenter);
  const El buttons = row(4);  // each is a component of its own, and a line here
  buttons.add(make<ParticipantsButton>(meetingId_));
  buttons.add(make<ChatButton>(meetingId_));
  buttons.add(make<ReactButton>());
  buttons.add(make<ShareButton>(meetingId_));
  buttons.add(view_->root());
  buttons.add(make<MoreButton>(meetingId_));
  setRoot(row(0, {devices}).css("controls-bar"));
  gtk_box_set_center_widget(root().as<GtkBox>(), scrollSideways(buttons).align(kCenter));
  gtk_box_pack_end(root().as<GtkBox>(), leave_, FALSE, FALSE, 0);

  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), speakerView_, follow);
  watch(root(), mayBlur_, follow);
  watch(root(), media_, follow);
  watch(root(), room_, follow);
}

void MeetingControlsBar::refresh() {
  const RoomState& room = room_->state();
  cameraMenu_.enabled(media_->state().camera || mayBlur_->state());  // else there is nothing to choose
  const bool speaker = speakerView_->state();
  view_->show({.icon = speaker ? "grid_view" : "view_sidebar",
               .name = speaker ? texts.room_gridView : texts.room_speakerView,
               .active = speaker,
               .dimmed = !room.screenSharers.empty()});
}

Task<void> MeetingControlsBar::run(Task<void> action, const std::string& failure) {
  return runRoomAction(*this, std::move(action), failure);
}

// The menus can be opened again while a device is still being changed.
Task<void> MeetingControlsBar::chooseMicrophone() {
  if (const auto choice = co_await showMicrophoneMenu(microphoneMenu_)) spawn(use(*choice));
}
Task<void> MeetingControlsBar::chooseCamera() {
  if (const auto choice = co_await showCameraMenu(cameraMenu_)) spawn(use(*choice));
}

Task<void> MeetingControlsBar::use(DeviceChoice choice) {
  switch (choice.kind) {
    case DeviceChoice::Kind::heading:
      break;
    case DeviceChoice::Kind::micMode:
      micModeProvider()->set(choice.mode);
      break;
    case DeviceChoice::Kind::microphone:
      co_return co_await run(media_->switchMicrophoneDevice(choice.id), texts.room_unableToUpdateMicrophone);
    case DeviceChoice::Kind::speakers:
      if (!co_await media_->switchAudioOutputDevice(choice.id)) showAppToast(root(), texts.room_unableToUpdateSpeaker);
      break;
    case DeviceChoice::Kind::camera:
      co_return co_await run(media_->switchCameraDevice(choice.id), texts.room_unableToUpdateCamera);
    case DeviceChoice::Kind::blur:
      co_await blurMyBackground(*this, !choice.checked);
  }
}

}  // namespace app
