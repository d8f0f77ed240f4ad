#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Asks a host for a video's link, and plays it for everybody in the meeting. Ends with its owner.
Task<void> playVideoForAll(ui::Component& owner, std::string meetingId);

}  // namespace app
