// A meeting in the lists of the meetings page, and the card of the one that comes next or came last.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// A press shows the meeting's details: beside the list, or where there is no room for that in the list's place.
ui::El meetingRow(const MeetingModel& meeting, ui::Component& page, bool isWide);

/// Says also how soon it begins.
ui::El highlightCard(const MeetingModel& meeting, ui::Component& page, bool isWide);

/// The sign that stands before every meeting.
ui::El meetingTile();
/// A sign in the middle of a coloured box.
ui::El signBox(const char* symbol, int size, const char* look);

}  // namespace app
