// The lobby: a look at oneself before the others see it.
#pragma once

#include "core/router/navigation.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Leads there. `starting`: the user has just started the meeting. `typed`: what the user has entered
/// on the way, {"passcode": ..., "name": ...}. It goes with the user into the room, and nowhere else.
void openPreMeeting(const std::string& meetingId, bool starting = false, PageExtra typed = {});

}  // namespace app
