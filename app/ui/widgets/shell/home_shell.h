// The frame around the pages that one reaches from everywhere: a rail at the side of a wide window,
// a bar at the bottom of a narrow one.
#pragma once

#include "providers/app_router.h"
#include "providers/meetings/meeting_list_provider.h"
#include "ui/widgets/shell/page_stack.h"

namespace app {

class HomeShell : public ui::Component {
 public:
  HomeShell();

 private:
  void showPage(const Navigation& pages);

  /// Kept, so that the meetings are there at once wherever they are listed.
  const std::shared_ptr<MeetingListNotifier> meetings_ = meetingListNotifierProvider();
  PageStack* pages_ = new PageStack;
};

}  // namespace app
