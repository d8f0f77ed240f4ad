/*
 * Lays out the controls below a meeting and carries out what is chosen in the device menus. The
 * same widgets serve a wide and a narrow bar and are moved between them when the layout changes,
 * so they keep their state. Choices run in two steps: a chevron's coroutine waits for the menu's
 * answer, then starts use() on its own, which switches the device, sets the mode or opens the
 * settings.
 */
#include "ui/widgets/room/controls/meeting_controls_bar.h"

#include "providers/room/room_panels.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/chat/chat_button.h"
#include "ui/widgets/room/controls/device_button.h"
#include "ui/widgets/room/controls/more_button.h"
#include "ui/widgets/room/controls/participants_button.h"
#include "ui/widgets/room/controls/react_button.h"
#include "ui/widgets/room/controls/share_button.h"
#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

using media::Source;

MeetingControlsBar::MeetingControlsBar(std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView,
                                       El leave)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  microphoneMenu_ = barChevron("microphone-menu", texts.room_selectMicrophone, [this] { return chooseMicrophone(); });
  cameraMenu_ = barChevron("camera-menu", texts.room_selectCamera, [this] { return chooseCamera(); });
  view_ = new BarButton("view", {}, [this] {
    // While somebody shares a screen, a press does nothing; refresh() dims the button under the
    // same condition.
    if (room_->state().screenSharers.empty()) speakerView_->set(!speakerView_->state());
  });
  const El microphone = row(0, {make<DeviceButton>(Source::microphone), microphoneMenu_}).align(kCenter, kCenter);
  const El camera = row(0, {make<DeviceButton>(Source::camera), cameraMenu_}).align(kCenter, kCenter);
  const El people = make<ParticipantsButton>(meetingId_), chat = make<ChatButton>(meetingId_);
  const El more = make<MoreButton>(meetingId_, speakerView_);
  const std::vector<El> all = {people, chat, make<ReactButton>(), make<ShareButton>(meetingId_), view_->root(), more};

  // All have a place from the start, also in a narrow window: without one they would outlive the page.
  const El devices = row(0).align(kFill, kCenter), buttons = row(0, all), end = row(0).align(kFill, kCenter);
  const El wideBar = threeParts(4, devices, buttons, end);  // beside a panel, a small window has just room for it
  const El narrowBar = row(0);
  setRoot(row(0, {wideBar.expand(), narrowBar.expand()}).css("controls-bar"));
  followLayout(root(), [=, this](bool wide) {
    if (wide) {
      moveTo(devices, {microphone, camera});
      moveTo(buttons, all);
      moveTo(end, {leave});
    } else {
      // The reaction, share and view buttons aren't moved: they stay behind in the hidden wide
      // bar. The sheet of the `more` button offers the same.
      const std::vector<El> parts = {chat, people, microphone, camera, more};
      moveTo(narrowBar, parts);
      // Packing belongs to a child's place in its box, so it has to be set after each move. Spare
      // room is shared out and each part keeps its width in the middle of its share: 100 pixels to
      // spare give 20 to each of the five.
      for (const El part : parts)  // spread evenly
        gtk_box_set_child_packing(narrowBar.as<GtkBox>(), part, TRUE, FALSE, 0, GTK_PACK_START);
    }
    root().css("narrow", !wide);
    wideBar.visible(wide);
    narrowBar.visible(!wide);
  });

  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), speakerView_, follow);
  watch(root(), room_, follow);
}

void MeetingControlsBar::refresh() {
  const RoomState& room = room_->state();
  const bool speaker = speakerView_->state();
  // Icon and name show the view that a press leads to, while `active` tells which one is on now.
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

// Takes the choice by value: it is spawned, and the caller's copy is gone while a device is still
// being switched.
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
      co_await media_->switchAudioOutputDevice(choice.id);  // device_notices.h tells of a failure
      break;
    case DeviceChoice::Kind::camera:
      co_return co_await run(media_->switchCameraDevice(choice.id), texts.room_unableToUpdateCamera);
    case DeviceChoice::Kind::blur:
      // `checked` is what the row showed when it was pressed, so its opposite is what the user
      // asked for.
      co_await blurMyBackground(*this, !choice.checked);
      break;
    case DeviceChoice::Kind::settings:
      // Here the id is the page, "audio" or "video".
      roomPanelsProvider(meetingId_)->openBeside(RoomPanel::settings, choice.id);
  }
}

}  // namespace app
