// The way into a meeting, and back into it: joins when the page opens, asks what the service wants to know,
// and comes back after a loss.
#pragma once

#include "providers/room/meeting_invitation.h"
#include "providers/room/room_failure.h"
#include "ui/pages/room/meeting_exit.h"

namespace app {

class MeetingEntry : public ui::Component {
 public:
  MeetingEntry(ui::El page, RoomTicket ticket, MeetingExit& exit);
  /// After a loss, when the user asks for it.
  void rejoin();

 private:
  void follow(const RoomState& room);
  void onConnected();
  void openChannel();
  void remember();
  void obey(const ApiException& failure);
  Task<void> askForPasscode();
  Task<void> askToTakeOver(ApiException refusal);
  /// Joins again by itself, if the meeting was lost a moment ago, after standby, or while the window was hidden.
  void comeBack();

  const RoomTicket ticket_;
  MeetingExit& exit_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomReconnectController> reconnect_ = roomReconnectControllerProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(ticket_.meetingUuid);
  const std::shared_ptr<ValueNotifier<std::string>> typedPasscode_ = typedPasscodeProvider(ticket_.meetingUuid);
  RoomState former_;
  std::optional<Time> lostSession_;  // when the session began from which the user was last cut off
  bool asking_ = false, wasInside_ = false;
};

}  // namespace app
