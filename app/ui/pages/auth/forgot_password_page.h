// Has the meeting service mail a link that sets a new password.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class ForgotPasswordPage : public ui::Component {
 public:
  ForgotPasswordPage();

 private:
  Task<void> send();

  AuthForm form_{[this] { return send(); }};
  const ui::El error_ = authErrorBanner();
  const ui::El content_ = ui::column(20);
};

}  // namespace app
