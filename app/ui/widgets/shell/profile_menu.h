// The signed-in user's picture, which opens a menu with the account's own actions.
#pragma once

#include "providers/app_router.h"
#include "toolkit/widgets/ui.h"

namespace app {

class ProfileMenu : public ui::Component {
 public:
  ProfileMenu();

 private:
  Task<void> open();

  std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  std::shared_ptr<AppRouter> router_ = appRouterProvider();
};

/// Signs the user out if they are sure.
Task<void> confirmLogout(ui::El context);

}  // namespace app
