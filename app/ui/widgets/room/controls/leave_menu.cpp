/*
 * Asks a host whether to end the meeting or just leave it, with two cards placed by hand. `build`
 * makes the cards, `place` computes their rectangle from the window and the button, and the
 * coroutine returns the pressed card's answer.
 */
#include "ui/widgets/room/controls/leave_menu.h"

using namespace ui;

namespace app {

constexpr int kCardWidth = 167, kGap = 12, kMargin = 16, kControls = 84;

Task<std::optional<HostLeaveAction>> showHostLeaveMenu(El page, El leaveButton) {
  const auto build = [](Close<HostLeaveAction> close) {
    const auto card = [&](const char* id, const std::string& label, HostLeaveAction answer) {
      // Copies `close`, a parameter of `build` that is gone by the time of a press.
      return button(label, "leave-card", [=] { close(answer); }).size(kCardWidth, -1).id(id);
    };
    const El leave = card("leave-meeting", texts.room_leaveMeeting, HostLeaveAction::leaveMeeting);
    leave.focus();  // somebody who presses Enter twice leaves alone
    return column(8,
                  {card("end-meeting", texts.room_endMeetingForAll, HostLeaveAction::endMeeting).css("danger"), leave})
        .css("leave-menu")
        .role(ATK_ROLE_MENU);
  };
  const auto place = [leaveButton](Size window, El menu) -> Rect {
    const Size size = measure(menu, window.width);
    const bool isRtl = gtk_widget_get_direction(menu) == GTK_TEXT_DIR_RTL;
    const auto anchor = isWideLayout(window) ? anchorRectOf(leaveButton) : std::nullopt;
    if (!anchor) {  // above the controls
      // A menu 180 wide in a window 400 wide starts at 400 - 16 - 180 = 204, or at 16 from right
      // to left.
      const int left = isRtl ? kMargin : window.width - kMargin - size.width;
      return {left, std::max(0, window.height - kControls - size.height), size.width, size.height};
    }
    // Lines up with the button's right edge, or its left one from right to left.
    const int left = isRtl ? anchor->x : anchor->right() - size.width;
    return {left, anchor->y - kGap - size.height, size.width, size.height};
  };
  co_return co_await ask<HostLeaveAction>(page, build, {.place = place, .barrier = "clear"});
}

}  // namespace app
