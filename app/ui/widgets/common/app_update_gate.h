// Offers a newer version of the client, and insists when the service no longer supports this one.
#pragma once

#include "providers/app_update.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Shows its dialog above all pages of the window that holds `root`.
class AppUpdateGate : public Lifetime {
 public:
  explicit AppUpdateGate(GtkWidget* root);

 private:
  Task<void> maybeShow();

  GtkWidget* const root_;
  std::shared_ptr<AppUpdateNotifier> update_ = appUpdateProvider();
  bool showing_ = false;
  Subscription changes_;
};

/// Looks for a newer version at once, also for one that was put off.
ui::El checkForUpdatesButton();

}  // namespace app
