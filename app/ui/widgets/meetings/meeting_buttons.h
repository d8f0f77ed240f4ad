// The small buttons that stand beside a meeting in a list.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// `look`: "start", "join", "edit", "delete" or "plain". A screen reader also says which meeting the button is for.
ui::El meetingButton(const MeetingModel& meeting, const char* symbol, const char* name, const char* look,
                     ui::Action onClick, int size = 16);

/// What the user can do about a meeting: start or join it, copy its link, and the rest behind "More". Questions and
/// messages belong to `page`, because the row goes as soon as the list has changed. `isPast`: the meeting stands among
/// the previous ones.
ui::El meetingButtons(const MeetingModel& meeting, ui::Component& page, bool isPast, bool withMore = true);

/// In a narrow window: the one thing to do about a meeting, or why there is nothing to do.
ui::El meetingAction(const MeetingModel& meeting, ui::Component& page);

}  // namespace app
