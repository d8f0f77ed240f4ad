// Where one waits until the meeting begins, or until its host lets one in.
#pragma once

#include "core/router/navigation.h"
#include "providers/auth/auth_provider.h"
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
  void enter();
  Task<void> start();

  const std::string id_;
  const PageExtra typed_;
  const std::shared_ptr<WaitingRoomNotifier> entry_ = waitingRoomNotifierProvider();
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  ui::El spinner_, icon_, title_, subtitle_, start_, signIn_, leave_, forHosts_;
};

}  // namespace app
