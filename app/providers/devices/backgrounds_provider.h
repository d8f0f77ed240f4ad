// Whether the user can have another background: the plan includes them, and they run on this machine.
#pragma once

#include "providers/plan_limits_provider.h"
#include "services/background_effect_service.h"

namespace app {

class BackgroundsOffered : public StateNotifier<bool> {
 public:
  BackgroundsOffered() : StateNotifier(false) {
    changes_ = plan_->listen([this](bool) { refresh(); });
    spawn(ask());
  }

 private:
  Task<void> ask() {
    canRun_ = co_await backgroundEffectServiceProvider()->isSupported();
    refresh();
  }
  void refresh() { set(canRun_ && plan_->state()); }

  const PlanGatePtr plan_ = planAllowsVirtualBackgroundProvider();
  bool canRun_ = false;
  Subscription changes_;
};
inline Provider<BackgroundsOffered> backgroundsOfferedProvider;

}  // namespace app
