// Shows the page that the router is at: in the home shell, or over the whole window.
#pragma once

#include "providers/app_router.h"
#include "ui/widgets/shell/page_stack.h"

namespace app {

class RootView : public PageStack {
 public:
  RootView();
  /// Builds all pages anew, as after a change of language.
  void rebuild();

 private:
  void showPage(const Navigation& pages);

  std::shared_ptr<AppRouter> router_ = appRouterProvider();
};

}  // namespace app
