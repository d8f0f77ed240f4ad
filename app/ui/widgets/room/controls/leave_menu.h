// What a host is asked when leaving a running meeting.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

enum class HostLeaveAction { endMeeting, leaveMeeting };

/// Shows two cards above the button, or above the controls in a narrow window. No answer means to stay. The cards stay
/// open when the window changes its form, though the button moves.
Task<std::optional<HostLeaveAction>> showHostLeaveMenu(ui::El page, ui::El leaveButton);

}  // namespace app
