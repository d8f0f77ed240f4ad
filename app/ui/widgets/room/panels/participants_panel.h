// Who is in the meeting, and who wants to be.
#pragma once

#include "core/utils/unseen.h"
#include "providers/preferences/room_view_prefs_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/host_orders.h"
#include "providers/room/participant_requests_provider.h"
#include "providers/room/room_provider.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

// The provider handles, the people list and the other fields with initialisers exist before the
// constructor's body runs, in the order they are declared here. New fields whose initialiser uses
// another field must therefore stand below it.
class ParticipantsPanel : public ui::Component {
 public:
  explicit ParticipantsPanel(const RoomPanelPlace& place);

 private:
  enum class ForAll { mute, askForVideo, toggleNonVideo, clearPins };
  std::vector<MenuItem<ForAll>> menu() const;
  // The choice comes in by value, so the coroutine keeps its own copy however long it is
  // suspended.
  Task<void> carryOut(ForAll choice);
  Task<void> muteAll();
  void refresh();
  bool mayUnmuteMyself() const;

  const std::string meetingId_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  const std::shared_ptr<RoomViewPrefsNotifier> prefs_ = roomViewPrefsProvider();
  const std::shared_ptr<ParticipantRequestsNotifier> requests_ = participantRequestsProvider();
  const std::shared_ptr<HostOrders> hostMutes_ = hostOrdersProvider();
  ui::LongList* people_ = new ui::LongList;
  Unseen moved_;  // the list, when what is above it grows or shrinks
  // Until it is set, the user counts as somebody who is not the host.
  bool isHost_ = false;
  const ui::El missing_ = ui::column(0);
  ui::El heading_, muteAll_, unmuteMe_;
};

}  // namespace app
