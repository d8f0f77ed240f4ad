// The lobby: a look at oneself before the others see it.
#pragma once

#include <string>

#include "toolkit/widgets/ui.h"

namespace app {

/// Leads there. `starting`: the user has just started the meeting.
void openPreMeeting(const std::string& meetingId, bool starting = false);

}  // namespace app
