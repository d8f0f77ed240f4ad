#include "providers/websocket_keepalive_provider.h"

namespace app {

WebSocketKeepAlive::WebSocketKeepAlive()
    : user_(auth_->listen([this](const AuthState&) { followUser(); })),
      losses_(channel_->listen([this](const WebSocketState& state) {
        // A page that leaves its meeting may have closed it.
        if (isSignedIn_ && state.phase == WebSocketState::Phase::disconnected) channel_->connect();
      })),
      // Back from another window or from standby: do not wait for the next attempt.
      returns_(windowActiveProvider()->listen([this](bool active) {
        if (active && isSignedIn_) channel_->connect();
      })) {
  followUser();
}

void WebSocketKeepAlive::followUser() {
  const bool wasSignedIn = std::exchange(isSignedIn_, auth_->state().user() != nullptr);
  if (isSignedIn_ && !wasSignedIn) channel_->connect();
  if (!isSignedIn_ && wasSignedIn) channel_->disconnect();
}

}  // namespace app
