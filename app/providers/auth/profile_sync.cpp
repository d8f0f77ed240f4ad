#include "providers/auth/profile_sync.h"

#include "core/constants/ws_destinations.h"

namespace app {

ProfileSync::ProfileSync() : user_(auth_->listen([this](const AuthState&) { followUser(); })) { followUser(); }

void ProfileSync::followUser() {
  const UserModel* user = auth_->state().user();
  const auto id = user ? std::optional(user->id) : std::nullopt;
  if (id == userId_) return;
  userId_ = id;
  profile_ = {}, session_ = {}, connection_ = {};
  if (!id) return;
  const auto hear = [this](const StompFrame&) { askAgain(); };  // they only say that there is something new
  profile_ = channel_->subscribe(WsDestinations::userProfile(*id), hear);
  session_ = channel_->subscribe(WsDestinations::userSession(*id), hear);
  wasConnected_ = channel_->state().isConnected();
  connection_ = channel_->listen([this](const WebSocketState& state) {
    // After a loss, as in standby, nobody repeats what was said meanwhile.
    const bool isBack = state.isConnected() && std::exchange(wasConnected_, true);
    if (isBack || state.isAuthError) askAgain();
  });
}

/// Asking for anything at all also shows whether the session has ended (Session::heed).
void ProfileSync::askAgain() {
  if (!ownSessionEndsProvider()->state()) std::ignore = start(auth_->refreshUserProfile());
}

}  // namespace app
