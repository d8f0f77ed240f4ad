// The meetings that were joined on this device, by whoever used it.
#pragma once

#include "services/storage_service.h"
#include "ui/widgets/common/common.h"

namespace app {

class RecentMeetingsPage : public ui::Component {
 public:
  RecentMeetingsPage();

 private:
  void refresh();
  ui::El meetingCard(const RecentMeeting& meeting);
  void open(const RecentMeeting& meeting);
  Task<void> clear();

  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  const ui::El clear_, cards_, none_;
};

}  // namespace app
