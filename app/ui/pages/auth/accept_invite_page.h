// Makes an account for somebody who was invited, with the token of the invitation's link.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class AcceptInvitePage : public ui::Component {
 public:
  explicit AcceptInvitePage(std::string token);

 private:
  Task<void> open();
  void showForm(const std::string& email);
  void showInvalid();
  Task<void> accept();

  const std::string token_;
  AuthForm form_{[this] { return accept(); }};
  const ui::El error_ = authErrorBanner();
  const ui::El content_ = ui::column(20);
};

}  // namespace app
