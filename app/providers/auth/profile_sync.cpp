#include "providers/auth/profile_sync.h"

#include "core/constants/ws_destinations.h"

namespace app {

ProfileSync::ProfileSync() : user_(auth_->listen([this](const AuthState&) { followUser(); })) { followUser(); }

void ProfileSync::followUser() {
  const UserModel* user = auth_->state().user();
  const auto id = user ? std::optional(user->id) : std::nullopt;
  if (id == userId_) return;
  userId_ = id;
  profile_ = {}, session_ = {};
  if (!id) return;
  // The frames say no more than that there is something new. A session that has ended is found out
  // by asking for anything at all (Session::heed).
  const auto askAgain = [this](const StompFrame&) {
    if (!passwordChangeInFlightProvider()->state()) std::ignore = start(auth_->refreshUserProfile());
  };
  profile_ = channel_->subscribe(WsDestinations::userProfile(*id), askAgain);
  session_ = channel_->subscribe(WsDestinations::userSession(*id), askAgain);
}

}  // namespace app
