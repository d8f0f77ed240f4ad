// Somebody calls the user to a meeting.
#pragma once

#include "core/network/api_client.h"
#include "data/models/ring_models.h"
#include "providers/auth/auth_provider.h"
#include "providers/devices/local_media_provider.h"
#include "services/realtime/websocket_notifier.h"
#include "services/ringtone_service.h"

namespace app {

/// Its state is the call that rings. Whoever is in a meeting is busy, and hears nothing of it.
class RingNotifier : public StateNotifier<std::optional<IncomingRing>> {
 public:
  RingNotifier();

  /// Leads to the meeting's lobby. If a half-filled form is open, the user is asked about it first, and declines the
  /// call by keeping it.
  Task<Result<>> accept();
  Task<void> decline();
  /// Asks whether it still rings: perhaps it was answered on another device meanwhile.
  Task<void> revalidate();

 private:
  void follow(const AuthState& auth);
  void receive(const StompFrame& frame);
  void present(IncomingRing ring);
  void clear();
  Task<void> sendDecline(std::string ringId, bool busy);

  const std::shared_ptr<ApiClient> client_ = apiClientProvider();
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const std::shared_ptr<RingtoneService> ringtone_ = ringtoneServiceProvider();
  std::optional<std::int64_t> userId_;
  Subscription signedIn_, calls_, connection_, speakers_;
  Timer expiry_;
};
inline Provider<RingNotifier> ringProvider{Keep::always};

}  // namespace app
