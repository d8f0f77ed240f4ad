// Where one waits until the meeting begins, or until its host lets one in.
#pragma once

#include "core/router/navigation.h"
#include "providers/room/waiting_room_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Opens the meeting by itself. `typed` is what the user has entered on the way to it.
class WaitingRoomPage : public ui::Component {
 public:
  WaitingRoomPage(std::string meetingId, PageExtra typed);

 private:
  void follow(const WaitingRoomState& state);
  void show(const char* icon, const char* title, const char* subtitle, bool waits);

  const std::string id_;
  const PageExtra typed_;
  const std::shared_ptr<WaitingRoomNotifier> entry_ = waitingRoomNotifierProvider();
  ui::El spinner_, icon_, title_, subtitle_, leave_;
};

}  // namespace app
