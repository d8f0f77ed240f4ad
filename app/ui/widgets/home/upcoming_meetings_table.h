// The next meetings, with what one can do about each.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

class UpcomingMeetingsTable : public ui::Component {
 public:
  UpcomingMeetingsTable();
  /// Anew when the list or the time has changed.
  void show(const MeetingListState& list);

 private:
  const ui::El head_, rows_, loading_, failure_, failed_, empty_;
};

}  // namespace app
