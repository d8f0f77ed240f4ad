// Changes the user's password, or sets the first one of somebody who has come from a portal.
#pragma once

#include "providers/auth/auth_provider.h"
#include "ui/widgets/settings/account_form.h"

namespace app {

/// Somebody who must set a password (GuardState) can only do so, or sign out.
class ChangePasswordPage : public AccountForm {
 public:
  explicit ChangePasswordPage(Close closeDialog = nullptr);

 private:
  ui::El usernameField();
  Task<void> save() override;
  bool isChanged() override { return !form_["password"].value().empty(); }

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const bool hasPassword_;  // when the page was opened: saving changes it
};

}  // namespace app
