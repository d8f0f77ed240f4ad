// Signs in those who come from their organisation's portal, with the ticket of its link. Asks first if
// somebody is signed in.
#pragma once

#include "providers/auth/auth_provider.h"
#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class SsoLandingPage : public ui::Component {
 public:
  explicit SsoLandingPage(std::string ticket);

 private:
  Task<void> open();
  void showQuestion(const std::string& name);
  Task<void> signIn();
  void showFailure(const std::string& message);

  const std::string ticket_;
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const ui::El content_ = ui::column(20);
};

}  // namespace app
