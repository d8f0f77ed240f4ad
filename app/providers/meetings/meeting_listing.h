// What a tab of the meetings page lists, in a window of any width.
#pragma once

#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/meetings/previous_meetings_provider.h"

namespace app {

struct MeetingListing {
  std::vector<MeetingModel> meetings;
  std::string error;       ///< why the last load has failed
  bool isPending = false;  ///< there are none yet, but some may come
  bool offersMore = false;
};

/// If the filter leaves none of the previous meetings, and the list `isSeen`, earlier ones are asked for.
MeetingListing listMeetings(const MeetingRoomsView& view, bool isSeen, Time now);
void reloadMeetings(MeetingRoomsTab tab);

}  // namespace app
