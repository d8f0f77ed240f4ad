// Signs in with an account that the user has elsewhere, in the browser.
#pragma once

#include "providers/auth/auth_provider.h"
#include "services/auth/desktop_google_auth.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Takes no room while the meeting service offers no such sign-in.
class OAuthProviderButtons : public ui::Component {
 public:
  /// `onBusyChanged`: when the user leaves for the browser, and when that is over.
  explicit OAuthProviderButtons(std::function<void()> onBusyChanged);
  ~OAuthProviderButtons() override;
  bool busy() const { return busy_; }
  void setEnabled(bool enabled);

 private:
  Task<void> signIn();
  void showBusy(bool busy);
  void cancel();

  const std::function<void()> onBusyChanged_;
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const std::shared_ptr<DesktopGoogleAuth> browser_ = desktopGoogleAuthProvider();
  ui::El tile_, icon_, ring_, cancel_;
  bool busy_ = false, cancelled_ = false;
};

}  // namespace app
