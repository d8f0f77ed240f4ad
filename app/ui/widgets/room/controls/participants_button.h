// Opens the list of participants, and catches a host's eye as long as somebody waits to be let in.
#pragma once

#include "providers/room/room_panels.h"
#include "providers/room/waiting_room_provider.h"
#include "ui/widgets/room/controls/bar_button.h"

namespace app {

class ParticipantsButton : public ui::Component {
 public:
  explicit ParticipantsButton(std::string meetingId);

 private:
  void refresh();
  Task<void> openMenu();

  const std::string meetingId_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomPanelsNotifier> panels_ = roomPanelsProvider(meetingId_);
  const std::shared_ptr<WaitingRoomParticipantsNotifier> waiting_ = waitingRoomParticipantsNotifierProvider(meetingId_);
  BarButton* button_;
  ui::El pulse_, menu_;
};

}  // namespace app
