// The meetings page of a wide window: what is planned, what comes again, and what has been.
#pragma once

#include "providers/meetings/meeting_listing.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/rows_as_read.h"
#include "ui/widgets/meetings/details/meeting_details_panel.h"

namespace app {

class MeetingRoomsPage : public ui::Component {
 public:
  MeetingRoomsPage();

 private:
  ui::El heading();
  ui::El notices();
  void refresh();

  const std::shared_ptr<MeetingRoomsNotifier> rooms_ = meetingRoomsProvider();
  const std::shared_ptr<MeetingListNotifier> list_ = meetingListNotifierProvider();
  const std::shared_ptr<PreviousMeetingsNotifier> previous_ = previousMeetingsProvider();
  ui::LongList* const rows_ = new ui::LongList;
  RowsAsRead<std::string> rowsAsRead_, highlightAsRead_;
  MeetingDetailsPanel* const details_ = new MeetingDetailsPanel;
  ui::El scroll_, highlight_, more_, loading_, empty_, failure_, reason_;
};

}  // namespace app
