// The red way out of a meeting. Its arrow tells a host that there will be a choice.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class LeaveButton : public ui::Component {
 public:
  LeaveButton(const std::string& meetingId, ui::Action onLeave, int iconSize = 28);

 private:
  void refresh();

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const ui::El arrow_ = ui::icon("keyboard_arrow_down", 18);
};

}  // namespace app
