// The menu for what one needs now and then in a meeting. It follows what changes while it is open.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/room_panels.h"
#include "ui/widgets/room/bar_button.h"
#include "ui/widgets/room/recording_action.h"

namespace app {

class MoreButton : public ui::Component {
 public:
  explicit MoreButton(std::string meetingId);

  /// A line for each thing, if the user may do it.
  std::vector<MenuItem<ui::Action>> items();

 private:
  Task<void> open();
  Task<void> startMeeting();

  const std::string meetingId_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(meetingId_);
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(meetingId_);
  BarButton* button_;
};

}  // namespace app
