#include "ui/widgets/room/leave_menu.h"

using namespace ui;

namespace app {

constexpr int kCardWidth = 167, kGap = 12;

Task<std::optional<HostLeaveAction>> showHostLeaveMenu(El leaveButton) {
  const auto build = [](Close<HostLeaveAction> close) {
    const auto card = [&](const char* id, const std::string& label, HostLeaveAction answer) {
      return button(label, "leave-card", [=] { close(answer); }).size(kCardWidth, -1).id(id);
    };
    return column(8, {card("end-meeting", texts.room_endMeetingForAll, HostLeaveAction::endMeeting).css("danger"),
                      card("leave-meeting", texts.room_leaveMeeting, HostLeaveAction::leaveMeeting)})
        .css("leave-menu")
        .role(ATK_ROLE_MENU);
  };
  const auto place = [leaveButton](Size window, El menu) -> Rect {
    const Size size = measure(menu, window.width);
    const Rect anchor = anchorRectOf(leaveButton).value_or(Rect{window.width - 24, window.height - 80});
    const int left = gtk_widget_get_direction(menu) == GTK_TEXT_DIR_RTL ? anchor.x : anchor.right() - size.width;
    return {left, anchor.y - kGap - size.height, size.width, size.height};
  };
  co_return co_await ask<HostLeaveAction>(leaveButton, build, {.place = place, .barrier = "clear"});
}

}  // namespace app
