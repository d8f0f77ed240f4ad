#include "ui/widgets/common/plan_limit_dialog.h"

#include "l10n/texts.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/app_toast.h"

namespace app {

Future<std::optional<bool>> showPlanLimitDialog(GtkWidget* context, const PlanLimitRefusal& refusal) {
  return showAppModal<bool>(context, [&](ui::Close<bool> close) {
    return appModal({
        .title = texts.planLimit_title,
        .message = planLimitMessage(refusal),
        .icon = AppModalIcon::warning,
        .actions = {appModalPrimaryButton(texts.commonOk, [close] { close(true); }).id("plan-limit-ok")},
    });
  });
}

void showStartFailure(GtkWidget* context, const ApiException& failure, const std::string& text) {
  if (const auto refusal = PlanLimitRefusal::from(failure))
    std::ignore = showPlanLimitDialog(context, *refusal);
  else
    showAppToast(context, text.empty() ? failure.message : text);
}

}  // namespace app
