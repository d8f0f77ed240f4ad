// Who wants to be let in, above a host's list of participants.
#pragma once

#include "providers/room/waiting_room_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class WaitingRoomSection : public ui::Component {
 public:
  explicit WaitingRoomSection(const std::string& meetingId);

 private:
  using Waiting = WaitingRoomParticipantsNotifier;
  using Decision = Task<Result<>> (Waiting::*)(std::string participantKey);
  ui::El person(const WaitingParticipant& who);
  Task<void> decide(Decision decision, std::string participantKey);

  const std::shared_ptr<Waiting> waiting_;
  RowsAsRead<std::string> rowsAsRead_;  // another host's decision moves people up, too
};

}  // namespace app
