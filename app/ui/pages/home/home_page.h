// What one sees first: the time, the ways into a meeting, and what comes next.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "ui/widgets/home/home_hero.h"
#include "ui/widgets/home/upcoming_meetings_table.h"

namespace app {

class HomePage : public ui::Component {
 public:
  HomePage();

 private:
  Task<void> completeProfile();

  const std::shared_ptr<MeetingListNotifier> meetings_ = meetingListNotifierProvider();
  HomeHero* const hero_ = new HomeHero;
  UpcomingMeetingsTable* const table_ = new UpcomingMeetingsTable;
};

}  // namespace app
