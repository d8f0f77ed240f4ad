/*
 * Shows the leave button and keeps its arrow in step with the room and the meeting's details; what
 * a press does is up to the given action.
 */
#include "ui/widgets/room/controls/leave_button.h"

using namespace ui;

namespace app {

LeaveButton::LeaveButton(const std::string& meetingId, Action onLeave, int iconSize)
    : details_(meetingDetailsNotifierProvider(meetingId)) {
  const El content = row(2, {icon("call_end-fill", iconSize), arrow_});
  setRoot(pressable(content, texts.room_leave, "leave-button", std::move(onLeave))
              .tooltip(texts.room_leave)
              .align(kEnd, kCenter)
              .id("leave"));
  watch(root(), details_, [this](const auto&) { refresh(); });
  watch(root(), room_, [this](const auto&) { refresh(); });
}

void LeaveButton::refresh() {
  const RoomState& room = room_->state();
  // Without a token, or until the meeting has started, the arrow is hidden.
  arrow_.visible(room.token && room.token->host && details_->state().isStarted());
}

}  // namespace app
