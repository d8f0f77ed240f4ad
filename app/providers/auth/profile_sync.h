#pragma once

#include "providers/auth/auth_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

/// Follows what the user does on other devices: a change of the profile shows here too, and a
/// session that was ended there ends here at once.
class ProfileSync : public Lifetime {
 public:
  ProfileSync();

 private:
  void followUser();
  void askAgain();

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  std::optional<std::int64_t> userId_;
  bool wasConnected_ = false;
  Subscription user_, profile_, session_, connection_;
};

inline Provider<ProfileSync> profileSyncProvider{Keep::always};

}  // namespace app
