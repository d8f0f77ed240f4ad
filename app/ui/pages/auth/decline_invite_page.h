// Asks whether to decline an invitation, and tells the meeting service.
#pragma once

#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

class DeclineInvitePage : public ui::Component {
 public:
  explicit DeclineInvitePage(std::string token);

 private:
  Task<void> decline();

  const std::string token_;
  const ui::El content_ = ui::column(16), error_ = authErrorBanner(), button_;
};

}  // namespace app
