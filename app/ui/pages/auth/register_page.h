// Creates an account, has its address confirmed, and signs the new user in.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"
#include "ui/widgets/auth/oauth_provider_buttons.h"

namespace app {

class RegisterPage : public ui::Component {
 public:
  RegisterPage();

 private:
  Task<void> createAccount();
  void refresh();

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  AuthForm form_{[this] { return createAccount(); }};
  const ui::El error_ = authErrorBanner();
  OAuthProviderButtons* const providers_ = new OAuthProviderButtons([this] { refresh(); });
};

/// The last word is the last name; one word alone is a first name.
struct PersonName {
  std::string first, last;
  static PersonName split(const std::string& fullName);
  bool operator==(const PersonName&) const = default;
};

}  // namespace app
