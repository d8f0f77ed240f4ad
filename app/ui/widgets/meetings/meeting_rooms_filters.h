// Above the lists of the meetings page: which days, which role, and what previous meetings must have.
#pragma once

#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

ui::El meetingRoomsFilters(ui::Component& page);

/// For a narrow window. Every choice counts at once.
void showMeetingsFilterSheet(GtkWidget* context, WhichFilter which);

}  // namespace app
