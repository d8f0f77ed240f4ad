// Signs in those who come from their organisation's portal, with the ticket of its link.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class SsoLandingPage : public ui::Component {
 public:
  explicit SsoLandingPage(std::string ticket);

 private:
  Task<void> signIn(std::string ticket);
  void showFailure(const std::string& message);

  const ui::El content_ = ui::column(20);
};

}  // namespace app
