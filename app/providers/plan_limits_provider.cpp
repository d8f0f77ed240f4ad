/*
 * Fetches the plan's entitlements and turns them into answers: a number of places for a meeting,
 * or a yes or no that follows the plan as it changes.
 */
#include "providers/plan_limits_provider.h"

#include <algorithm>

#include "data/datasources/replies.h"

namespace app {

static Task<Result<PlanLimits>> fetchPlan() {
  co_return recordIn<PlanLimits>(co_await apiClientProvider()->get("/entitlements"), "entitlements");
}

PlanLimitsNotifier::PlanLimitsNotifier() : AccountNotifier(fetchPlan) {}

Task<PlanLimits> PlanLimitsNotifier::current() {
  load();
  co_return (co_await latest()).value_or(PlanLimits());
}

std::int64_t placesFor(std::int64_t people, const PlanLimits& plan) {
  // A limit that is missing, zero or negative counts as no limit.
  const auto most = plan.limit("meeting.participants.max").value_or(0);
  // With a limit of 100, 300 people get 100 places and 0 get 1.
  return most > 0 ? std::clamp<std::int64_t>(people, 1, most) : people;
}

std::optional<std::int64_t> placesKept(std::int64_t places, const PlanLimits& plan) {
  // Under a limit of 100, 80 is kept and 300 gives nothing.
  return placesFor(places, plan) == places ? std::optional(places) : std::nullopt;
}

PlanGate::PlanGate(std::string key, bool meanwhile) : StateNotifier(meanwhile) {
  const auto follow = [this, key = std::move(key), meanwhile](const AccountData<PlanLimits>& plan) {
    set(plan.value ? plan.value->allows(key) : meanwhile || !plan.loading);
  };
  follow(plan_->state());
  changes_ = plan_->listen(follow);
}

}  // namespace app
