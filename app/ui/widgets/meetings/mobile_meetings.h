// The meetings page of a narrow window: what is planned, what comes again and what has been, day by day.
#pragma once

#include "providers/meetings/meeting_listing.h"
#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class MobileMeetings : public ui::Component {
 public:
  MobileMeetings();

 private:
  ui::El bar();
  ui::El segment(MeetingRoomsTab tab, const char* name);
  WhichFilter filter() const;
  void refresh();

  const std::shared_ptr<MeetingRoomsNotifier> rooms_ = meetingRoomsProvider();
  const std::shared_ptr<MeetingListNotifier> list_ = meetingListNotifierProvider();
  ui::LongList* const rows_ = new ui::LongList;
  RowsAsRead<std::string> rowsAsRead_, nextAsRead_;
  const ui::El next_ = ui::column(0), notice_ = ui::column(0);
  ui::El filterMark_, more_, scroll_;
};

}  // namespace app
