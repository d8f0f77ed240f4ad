// What a narrow window has in place of the rail's menu and the settings with their tabs.
#pragma once

#include "providers/app_router.h"
#include "ui/widgets/common/common.h"

namespace app {

class ProfilePage : public ui::Component {
 public:
  ProfilePage();

 private:
  void show(const AuthState& auth);

  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const ui::El list_ = ui::column(12);
};

}  // namespace app
