// Puts the failure of a call into words that the user understands.
#pragma once

#include "core/errors/api_exception.h"
#include "l10n/texts.h"

namespace app {

/// These are for English; the other languages have a text for each status.
struct RefusalTexts {
  const char* failed;                ///< "Failed to start meeting"
  const char* unexpected = nullptr;  ///< "starting meeting", for a reply that makes no sense
  const char* invalid = texts.failure_invalid;
  const char* forbidden = texts.failure_forbidden;
  const char* conflict = texts.failure_conflict;
  const char* rejected = "Validation failed. Please check your input.";
  bool isTranslated = false;  ///< `failed` is one of `texts`
};

/// What the service says, or else a text for the status. A reached limit of the plan gets the code
/// "plan_limit": see PlanLimitRefusal::from().
ApiException worded(ApiException failure, const RefusalTexts& words);

template <class T>
Result<T> worded(Result<T> result, const RefusalTexts& words) {
  if (!result) return std::unexpected(worded(std::move(result.error()), words));
  return result;
}

}  // namespace app
