#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Asks a host for a video's link, and plays it for everybody in the meeting.
void playVideoForAll(GtkWidget* context, const std::string& meetingId);

}  // namespace app
