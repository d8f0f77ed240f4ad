#pragma once

#include <string>

#include "data/models/plan_models.h"

namespace app {

/// What to show for a failed call, in the language of the interface where the client knows the
/// reason.
std::string apiErrorText(const ApiException& failure);
std::string planLimitMessage(const PlanLimitRefusal& refusal);

}  // namespace app
