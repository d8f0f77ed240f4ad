// A meeting in the lists of the meetings page, and the card of the one that comes next or came last.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

// `isPast`: the meeting stands among the previous ones.

/// A press shows the meeting's details: in the panel beside the list, or where there is no room for one in a dialog.
ui::El meetingRow(const MeetingModel& meeting, ui::Component& page, bool isPast, bool hasPanel);
/// It also says how soon the meeting begins.
ui::El highlightCard(const MeetingModel& meeting, ui::Component& page, bool isPast);

// The same two for a narrow window, where a press opens the details.
ui::El meetingListItem(const MeetingModel& meeting, ui::Component& page, bool isPast);
ui::El nextMeetingCard(const MeetingModel& meeting, ui::Component& page);

/// The sign that stands before every meeting.
ui::El meetingTile();
/// A sign in the middle of a coloured box.
ui::El signBox(const char* symbol, int size, const char* look);

}  // namespace app
