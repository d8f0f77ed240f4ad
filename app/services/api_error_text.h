#pragma once

#include <string>

#include "core/errors/api_exception.h"
#include "l10n/texts.h"

namespace app {

/// What people read about a failed call: which limit of the plan is reached, or else what the service says, or else
/// `otherwise`, which tells what was tried. Never empty.
std::string apiErrorText(const ApiException& failure, const std::string& otherwise = texts.failure_unknown);

}  // namespace app
