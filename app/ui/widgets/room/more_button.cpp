/*
 * Builds the button for the room's "more" menu and the menu itself. MoreButton::items() works out
 * from the current room, co-host, meeting, recording and whiteboard states which lines the user
 * gets. MoreMenu watches those states and asks items() again on a change, but replaces its rows
 * only if they would look different. A pressed row doesn't act itself: it hands its action to
 * close, and open() receives it as the result of the menu and runs it.
 */
#include "ui/widgets/room/more_button.h"

#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/room/participant_menu.h"
#include "ui/widgets/room/play_video_dialog.h"
#include "ui/widgets/room/whiteboard_actions.h"

using namespace ui;

namespace app {

/// Built anew only when it would look different: somebody may be on their way through it with the keyboard.
class MoreMenu : public Component {
 public:
  MoreMenu(MoreButton& button, const std::string& meetingId, Close<Action> close)
      : button_(button), isInMeeting_(button.lifetime()), close_(std::move(close)) {
    setRoot(column(0));
    const auto follow = [this](auto&&...) { refresh(); };
    watch(root(), roomNotifierProvider(), follow);
    watch(root(), coHostProvider(), follow);
    watch(root(), meetingDetailsNotifierProvider(meetingId), follow);
    watch(root(), meetingRecordingProvider(meetingId), follow);
    watch(root(), localRecordingControllerProvider(), follow);
    watch(root(), whiteboardNotifierProvider(meetingId), follow);
  }

 private:
  void refresh() {
    // The flag has to be read before button_ is touched, because items() reads members of the
    // button.
    if (!*isInMeeting_) return;  // the menu fades out a moment longer than the page
    const auto items = button_.items();
    std::vector<std::tuple<std::string, bool, bool>> looks;
    for (const auto& item : items) looks.emplace_back(item.label, item.look.enabled, item.look.selected);
    // Label, enabled and selected make up the look. If a state changes but all three stay the same
    // for each line, the rows and the keyboard focus in them are left alone.
    if (std::exchange(looks_, looks) == looks) return;
    root().clear();
    // Each row keeps its own copies of close and action, because items is gone when this function
    // returns.
    for (const auto& [action, label, icon, look] : items)
      root().add(detail::menuRow(label, icon, look, [close = close_, action] { close(action); }));
  }

  MoreButton& button_;
  // Held by the menu itself, so that it can still be asked when button_ can no longer be used.
  const app::Lifetime::Flag isInMeeting_;
  const Close<Action> close_;
  std::vector<std::tuple<std::string, bool, bool>> looks_;
};

MoreButton::MoreButton(std::string meetingId) : meetingId_(std::move(meetingId)) {
  button_ = new BarButton("more", {.icon = "more_horiz", .name = texts.room_more}, [this] { return open(); });
  setRoot(button_->root());
}

std::vector<MenuItem<Action>> MoreButton::items() {
  const auto panels = roomPanelsProvider(meetingId_);
  // The action takes its own copy of panels, since it runs long after items() has returned.
  const auto opens = [panels](RoomPanel panel) { return [panels, panel] { panels->open(panel); }; };
  const auto share = [this] { showShareMeetingDialog(root(), meetingId_); };
  const RoomState& room = room_->state();
  const bool isHost = room.token && room.token->host;

  std::vector<MenuItem<Action>> items = {{opens(RoomPanel::settings), texts.room_settings, "settings"},
                                         {share, texts.room_shareMeeting, "qr_code_2"}};
  // There are two ranks here. Playing a video and the whiteboard go by isEffectiveHost, which also
  // looks at the co-host state, while the meeting options and starting the meeting need the host
  // mark in the user's own token.
  if (isEffectiveHost(room, coHostProvider()->state())) {
    items.push_back({[this] { return playVideoForAll(*this, meetingId_); }, texts.room_playVideo, "smart_display"});
    const bool isOpen = whiteboardNotifierProvider(meetingId_)->state().isOpen();
    items.push_back({[this] { return toggleWhiteboard(*this, meetingId_); },
                     isOpen ? texts.room_whiteboardClose : texts.room_whiteboardOpen, "draw"});
  }
  if (isHost) items.push_back({opens(RoomPanel::options), texts.room_meetingOption, "shield"});
  items.push_back({opens(RoomPanel::info), texts.room_meetingInfo, "info"});

  const RecordingLook recording = recordingLook(recording_->state(), localRecordingControllerProvider()->state());
  // A hidden control gives no line at all, while a disabled one stays visible but greyed. The icon
  // goes by isOn first: a running cloud recording shows "stop_circle", an idle one
  // "radio_button_checked", and any other idle one "save".
  if (recording.control != RecordControl::hidden) {
    items.push_back({[this] { return toggleRecording(*this, meetingId_); },
                     recording.name,
                     recording.isOn                              ? "stop_circle"
                     : recording.control == RecordControl::cloud ? "radio_button_checked"
                                                                 : "save",
                     {.enabled = recording.enabled}});
  }

  const auto& details = details_->state();
  const bool mayStart = isHost && details.meeting && !details.isStarted();
  // The participant is looked up when the line is chosen, not when the menu is built. The divider
  // is set only if the line for starting the meeting follows.
  if (room.self() && mayRename(participantActionFacts())) {
    const auto rename = [this] { carryOut(ParticipantAction::rename, room_->state().participants.front(), *this); };
    items.push_back({rename, texts.room_changeDisplayName, "badge", {.divider = mayStart}});
  }
  if (mayStart) items.push_back({[this] { return startMeeting(); }, texts.room_startMeeting, "play_arrow"});
  return items;
}

Task<void> MoreButton::open() {
  const auto build = [this](Close<Action> close) { return make<MoreMenu>(*this, meetingId_, std::move(close)); };
  // The button looks active for as long as the menu is awaited, and the second show() takes that
  // back before the action runs.
  button_->show({.icon = "more_horiz", .name = texts.room_more, .active = true});
  const auto chosen =
      co_await showAnchoredContent<Action>(root(), build, {.gap = 10, .css = "room-menu", .minWidth = 200});
  button_->show({.icon = "more_horiz", .name = texts.room_more});
  // Empty if the menu was closed without a choice.
  if (chosen) (*chosen)();
}

Task<void> MoreButton::startMeeting() {
  const auto started = co_await details_->startMeeting();
  if (!started) showAppToast(root(), texts.room_unableToStartMeeting);
}

}  // namespace app
