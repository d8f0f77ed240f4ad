// The user's name and picture, as everybody else sees them.
#pragma once

#include "providers/auth/auth_provider.h"
#include "ui/widgets/settings/account_form.h"

namespace app {

class EditProfilePage : public AccountForm {
 public:
  explicit EditProfilePage(Close closeDialog = nullptr);

 private:
  ui::El avatar();
  void showAvatar();
  void follow(const AuthState& auth);
  Task<void> changePhoto();
  Task<void> save() override;
  bool isChanged() override;

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  std::map<std::string, std::string> known_;  // the names as the service has them, by field
  std::vector<std::uint8_t> photo_;           // chosen, and not sent yet
  ui::El face_, camera_;
};

}  // namespace app
