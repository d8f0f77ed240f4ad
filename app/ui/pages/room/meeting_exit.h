// Every way out of a meeting. Whichever it is, the room is left, and the user lands where they came from.
#pragma once

#include "providers/app_router.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/room_panels.h"
#include "providers/room/room_reconnect_controller.h"
#include "services/realtime/websocket_notifier.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingExit : public ui::Component {
 public:
  /// The choices of a host who leaves appear above `leaveButton`.
  MeetingExit(ui::El page, std::string meetingId, ui::El leaveButton);
  ~MeetingExit() override;

  /// When the user asks for it. A host may end the meeting instead.
  Task<void> leave();
  /// Leaves without a question: to `next`, or to where the user came from. `reason` is shown there. The page is gone
  /// afterwards, unless its caller holds it.
  void goAway(std::string next = "", std::string reason = "");
  /// Whether the page is only on its way out.
  bool isLeaving() const { return leaving_; }
  /// The user waits there until somebody lets them in, and so hasn't left the meeting.
  void goToWaitingRoom(const RoomTicket& ticket);

 private:
  /// The router asks before it goes to another page.
  Task<bool> mayLeave(std::string next);
  bool leadsHere(const std::string& location) const;
  /// Closes dialogs and menus, so that somebody who is asked whether to leave sees the meeting, and so that none of
  /// them outlives it. A dialog with typed text stays until the user really leaves.
  void uncover();
  /// Back first closes what covers the meeting: a dialog or menu, full screen, the panels.
  bool goesBack();
  Task<void> leaveAfterAsking();
  Task<bool> wantsToLeave(bool offersToEnd, std::string next = "");
  bool isHost() const;
  void leaveRoom();

  const std::string meetingId_;
  const ui::El leaveButton_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(meetingId_);
  const std::shared_ptr<RoomPanelsNotifier> panels_ = roomPanelsProvider(meetingId_);
  const std::shared_ptr<AppRouter> router_ = appRouterProvider();
  bool asking_ = false, leaving_ = false;
  std::optional<std::string> afterEnd_;  // where the user goes after the meeting that they are just ending
  std::chrono::steady_clock::time_point wentBack_;
  Subscription asked_;
};

}  // namespace app
