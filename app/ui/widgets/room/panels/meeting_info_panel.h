// What others need to join this meeting, to read out, to mark and to copy.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/meeting_invitation.h"
#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

class MeetingInfoPanel : public ui::Component {
 public:
  explicit MeetingInfoPanel(const RoomPanelPlace& place);

 private:
  void refresh();

  const std::string meetingId_;
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(meetingId_);
  MeetingInvitation shown_;
  const ui::El fields_ = ui::column(20).css("panel-body");
  RoomSidePanel* panel_;
};

}  // namespace app
