// Says what it means to delete the account, and does it.
#pragma once

#include "providers/auth/auth_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class DeleteAccountPage : public ui::Component {
 public:
  DeleteAccountPage();

 private:
  Task<void> submit();

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  ui::El delete_, cancel_;
};

}  // namespace app
