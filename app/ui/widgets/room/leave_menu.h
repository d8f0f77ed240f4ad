// What a host is asked who leaves a running meeting.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

enum class HostLeaveAction { endMeeting, leaveMeeting };

/// Two cards above the button; no answer: to stay.
Task<std::optional<HostLeaveAction>> showHostLeaveMenu(ui::El leaveButton);

}  // namespace app
