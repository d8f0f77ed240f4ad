// The first page: the brand on white, until it is known whether somebody is signed in.
#pragma once

#include "providers/app_router.h"
#include "toolkit/widgets/ui.h"

namespace app {

class SplashPage : public ui::Component {
 public:
  SplashPage();

 private:
  Task<void> moveOn();

  std::shared_ptr<AppRouter> router_ = appRouterProvider();
};

}  // namespace app
