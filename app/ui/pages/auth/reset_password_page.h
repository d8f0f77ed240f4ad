// Sets a new password, with the token of the link that was mailed.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class ResetPasswordPage : public ui::Component {
 public:
  explicit ResetPasswordPage(std::string token);

 private:
  Task<void> open();
  void showForm();
  Task<void> reset();

  const std::string token_;
  AuthForm form_{[this] { return reset(); }};
  const ui::El error_ = authErrorBanner();
  const ui::El content_ = ui::column(20);
};

}  // namespace app
