#pragma once

#include "core/utils/window_activity.h"
#include "providers/auth/auth_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

/// Keeps the realtime channel open for as long as somebody is signed in: so they can be called
/// before, in and after meetings. Guests' channels are left to the pages that open them.
class WebSocketKeepAlive {
 public:
  WebSocketKeepAlive();

 private:
  void followUser();

  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  bool isSignedIn_ = false;
  Subscription user_, losses_, returns_;
};

inline Provider<WebSocketKeepAlive> webSocketKeepAliveProvider{Keep::always};

}  // namespace app
