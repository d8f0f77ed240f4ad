// What a host is asked who leaves a running meeting.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

enum class HostLeaveAction { endMeeting, leaveMeeting };

/// Two cards above the button, in a narrow window above the controls; no answer: to stay. They stay open while the
/// window changes its form, and the button its place.
Task<std::optional<HostLeaveAction>> showHostLeaveMenu(ui::El page, ui::El leaveButton);

}  // namespace app
