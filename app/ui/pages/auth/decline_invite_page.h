// Tells the meeting service that an invitation is declined, after a question.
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
