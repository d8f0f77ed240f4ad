/*
 * Tells the user about a refusal, in a dialog or a toast. showStartFailure() picks the dialog if
 * the failure can be read as a plan limit, and doesn't wait for it to be closed.
 */
#include "ui/widgets/common/plan_limit_dialog.h"

#include "data/models/plan_models.h"
#include "l10n/texts.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/app_toast.h"

namespace app {

Future<std::optional<bool>> showPlanLimitDialog(GtkWidget* context, const std::string& limit) {
  // The builder refers to the caller's `limit`, so it may run only during this call. The button's
  // handler runs later and therefore copies `close`.
  return showAppModal<bool>(context, [&](ui::Close<bool> close) {
    return appModal({
        .title = texts.planLimit_title,
        .message = limit,
        .icon = AppModalIcon::warning,
        .actions = {appModalPrimaryButton(texts.commonOk, [close] { close(true); }).id("plan-limit-ok")},
    });
  });
}

void showStartFailure(GtkWidget* context, const ApiException& failure, const std::string& text) {
  if (PlanLimitRefusal::from(failure))
    std::ignore = showPlanLimitDialog(context, apiErrorText(failure));
  else
    showAppToast(context, text.empty() ? apiErrorText(failure, texts.home_couldNotStartMeeting) : text);
}

}  // namespace app
