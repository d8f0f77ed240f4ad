/*
 * Opens a modal when there is an update to offer, one at a time. The gate looks once when it is
 * made and again on each reported change; both ways lead to maybeShow(), which waits for the
 * dialog to go and then asks for the next offer. The dialog ends through its close callback, but
 * for a required update none of its buttons calls that.
 */
#include "ui/widgets/common/app_update_gate.h"

#include "config/brand_config.h"
#include "core/utils/hand_over.h"
#include "core/utils/text.h"
#include "l10n/texts.h"
#include "providers/server_config_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

namespace {

class UpdateDialog : public ui::Component {
 public:
  UpdateDialog(AppUpdateStatus status, ui::Close<bool> close) : status_(std::move(status)), close_(std::move(close)) {
    const std::string name = BrandConfig::current().appName;
    std::vector<ui::El> actions;
    if (!required())
      actions.push_back(appModalSecondaryButton([this] { later(); }, texts.update_later).id("update-later"));
    actions.push_back(appModalPrimaryButton(texts.update_now, [this] { return update(); }).id("update-now"));
    setRoot(appModal({
        .title = required() ? texts.update_requiredTitle : texts.update_availableTitle,
        .message = required()                ? texts.update_requiredBody(name)
                   : status_.version.empty() ? texts.update_availableBodyNoVersion(name)
                                             : texts.update_availableBody(name, leftToRight(status_.version)),
        .actions = actions,
        .closeMark = !required(),
    }));
  }

 private:
  bool required() const { return status_.action == AppUpdateStatus::Action::required; }
  void later() {
    // Put off before closing, because closing lets maybeShow() go on, and it asks offer() again.
    appUpdateProvider()->putOffForToday();
    close_(false);
  }
  Task<void> update() {
    if (!co_await openExternally(status_.downloadUrl)) {
      // The dialog stays open after a failure, so the button can be pressed again.
      showAppToast(root(), texts.update_couldNotStart);
    } else if (!required()) {
      // A required update keeps its dialog even after the download was opened.
      close_(true);
    }
  }

  const AppUpdateStatus status_;
  const ui::Close<bool> close_;
};

}  // namespace

AppUpdateGate::AppUpdateGate(GtkWidget* root) : root_(root) {
  changes_ = update_->listen([this](const AppUpdateStatus&) { spawn(maybeShow()); });
  spawn(maybeShow());
}

Task<void> AppUpdateGate::maybeShow() {
  // A required update comes back when a change of page has taken its dialog away.
  while (!showing_ && update_->offer()) {
    // Set before the wait: a change reported meanwhile starts another maybeShow(), which sees this
    // and ends without a second dialog.
    showing_ = true;
    const AppUpdateStatus status = update_->state();
    const bool optional = status.action == AppUpdateStatus::Action::optional;
    co_await showAppModal<bool>(
        root_, [&](ui::Close<bool> close) { return ui::make<UpdateDialog>(status, std::move(close)); }, optional);
    showing_ = false;
  }
}

ui::El checkForUpdatesButton() {
  return ui::iconButton(
      "refresh", texts.commonRefresh, "",
      []() -> Task<void> {
        appUpdateProvider()->startAnew();
        co_await serverConfigProvider()->load();
      },
      20);
}

}  // namespace app
