// The next meetings, with what one can do about each.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class UpcomingMeetingsTable : public ui::Component {
 public:
  enum class Form { table, cards };  // cards: for a narrow window
  /// Questions belong to `page`, because a row goes as soon as the list has changed.
  UpcomingMeetingsTable(ui::Component& page, Form form);

 private:
  void refresh();

  ui::Component& page_;
  const Form form_;
  const std::shared_ptr<MeetingListNotifier> meetings_ = meetingListNotifierProvider();
  RowsAsRead<std::string> rowsAsRead_;
  const ui::El head_, rows_, loading_, failure_, failed_, empty_;
};

}  // namespace app
