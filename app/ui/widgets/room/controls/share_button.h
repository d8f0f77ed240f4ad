// Shows the user's screen to everybody, and leads to what else can be shown.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/room/controls/bar_button.h"

namespace app {

class ShareButton : public ui::Component {
 public:
  explicit ShareButton(std::string meetingId);

 private:
  void refresh();
  Task<void> share();
  Task<void> openMenu();

  const std::string meetingId_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(meetingId_);
  BarButton* button_;
  ui::El menu_;
};

}  // namespace app
