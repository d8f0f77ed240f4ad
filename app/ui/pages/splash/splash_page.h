// The first page: the brand on white, until it is known whether somebody is signed in.
#pragma once

#include "providers/app_router.h"
#include "toolkit/widgets/ui.h"

namespace app {

class SplashPage : public ui::Component {
 public:
  SplashPage();

 private:
  static gboolean frame(GtkWidget*, GdkFrameClock*, gpointer self);
  void moveOn(const AuthState& auth);

  std::shared_ptr<AppRouter> router_ = appRouterProvider();
  bool painted_ = false;
};

}  // namespace app
