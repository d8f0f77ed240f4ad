#include "providers/plan_limits_provider.h"

#include "data/datasources/replies.h"

namespace app {

static Task<Result<PlanLimits>> fetchPlan() {
  co_return recordIn<PlanLimits>(co_await apiClientProvider()->get("/entitlements"), "entitlements");
}

PlanLimitsNotifier::PlanLimitsNotifier() : AccountNotifier(fetchPlan) {}

PlanGate::PlanGate(std::string key, bool meanwhile) : StateNotifier(meanwhile) {
  const auto follow = [this, key = std::move(key), meanwhile](const AccountData<PlanLimits>& plan) {
    set(plan.value ? plan.value->allows(key) : meanwhile || !plan.loading);
  };
  follow(plan_->state());
  changes_ = plan_->listen(follow);
}

}  // namespace app
