// The meetings page of a narrow window: what is planned and what comes again, day by day.
#pragma once

#include "providers/meetings/meeting_list_provider.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/long_list.h"
#include "toolkit/widgets/ui.h"

namespace app {

class MobileMeetings : public ui::Component {
 public:
  MobileMeetings();

 private:
  ui::El bar();
  ui::El segment(MeetingRoomsTab tab, const char* name);
  WhichFilter filter() const;
  void refresh();
  void showNotice(bool isEmpty);

  const std::shared_ptr<MeetingRoomsNotifier> rooms_ = meetingRoomsProvider();
  const std::shared_ptr<MeetingListNotifier> list_ = meetingListNotifierProvider();
  const std::shared_ptr<ValueNotifier<MeetingRoomsTab>> tab_ = std::make_shared<ValueNotifier<MeetingRoomsTab>>();
  ui::LongList* const rows_ = new ui::LongList;
  const ui::El next_ = ui::column(0), notice_ = ui::column(0);
  ui::El filterMark_, scroll_;
};

}  // namespace app
