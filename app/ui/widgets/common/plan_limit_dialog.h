// What the user is told where a limit of the organisation's plan is reached.
#pragma once

#include "core/errors/api_exception.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// `limit` says which it is.
Future<std::optional<bool>> showPlanLimitDialog(GtkWidget* context, const std::string& limit);

/// For a meeting that could not be started: this dialog if the plan is the reason, else a toast with
/// this text, or with the failure's own.
void showStartFailure(GtkWidget* context, const ApiException& failure, const std::string& text = "");

}  // namespace app
