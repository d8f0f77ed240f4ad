// Has the meeting service mail a link that sets a new password.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class ForgotPasswordPage : public ui::Component {
 public:
  ForgotPasswordPage();

 private:
  void show(const std::string& title, const std::string& message, const std::vector<ui::El>& parts);
  Task<void> send();

  AuthForm form_{[this] { return send(); }};
  const ui::El error_ = authErrorBanner();
};

}  // namespace app
