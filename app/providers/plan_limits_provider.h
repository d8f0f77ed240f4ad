// What the plan of the user's organisation includes. The service refuses the rest; the client doesn't
// offer it in the first place.
//
//   watch(root(), canRecordProvider(), [this](bool allowed) { record_.visible(allowed); });
#pragma once

#include "data/models/plan_models.h"
#include "providers/account_notifier.h"

namespace app {

/// A form whose choices depend on the plan calls load() when it opens: the plan may have changed since the user signed
/// in.
class PlanLimitsNotifier : public AccountNotifier<PlanLimits> {
 public:
  PlanLimitsNotifier();
  /// The plan as it is now; without limits if that can't be found out.
  Task<PlanLimits> current();
};
inline Provider<PlanLimitsNotifier> planLimitsProvider{Keep::always};

/// How many people a meeting gets places for: so many, or as many as the plan allows.
std::int64_t placesFor(std::int64_t people, const PlanLimits& plan);
/// What a change of a meeting says of its places: nothing where the plan has fewer by now. The meeting then keeps its
/// number, for when the plan grows again.
std::optional<std::int64_t> placesKept(std::int64_t places, const PlanLimits& plan);

/// Whether the plan allows one thing. While the service is asked, `meanwhile` holds. If it couldn't tell, and for
/// guests, everything is allowed.
class PlanGate : public StateNotifier<bool> {
 public:
  explicit PlanGate(std::string key, bool meanwhile = false);

 private:
  const std::shared_ptr<PlanLimitsNotifier> plan_ = planLimitsProvider();
  Subscription changes_;
};
using PlanGatePtr = std::shared_ptr<PlanGate>;

inline PlanGatePtr planGate(const char* key) { return std::make_shared<PlanGate>(key); }
inline PlanGatePtr canRecordProvider() { return planGate("feature.cloud_recording"); }
inline PlanGatePtr planAllowsLocalRecordingProvider() { return planGate("feature.local_recording"); }
inline PlanGatePtr planAllowsVirtualBackgroundProvider() { return planGate("feature.virtual_background"); }
inline PlanGatePtr planAllowsCoHostProvider() { return planGate("meeting.cohosts.max"); }
inline PlanGatePtr waitingRoomUiEnabledProvider() { return planGate("feature.waiting_room"); }
inline PlanGatePtr planAllowsDialInProvider() { return planGate("feature.sip_dial_in"); }

/// Whether the background from last time may stay. It does while the service is asked, so that nobody's room is shown
/// because an answer is late.
inline PlanGatePtr planKeepsSavedBackgroundProvider() {
  return std::make_shared<PlanGate>("feature.virtual_background", true);
}

}  // namespace app
