// Signs in with a password, and leads to every other way in.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"
#include "ui/widgets/auth/oauth_provider_buttons.h"

namespace app {

class LoginPage : public ui::Component {
 public:
  LoginPage();

 private:
  Task<void> fillIn();
  Task<void> signIn();
  void refresh();

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  AuthForm form_{[this] { return signIn(); }};
  const ui::El remember_ = form_.control(ui::make<AppCheckbox>(texts.authRememberMe)).id("remember");
  const ui::El error_ = authErrorBanner();
  OAuthProviderButtons* const providers_ = new OAuthProviderButtons([this] { refresh(); });
};

}  // namespace app
