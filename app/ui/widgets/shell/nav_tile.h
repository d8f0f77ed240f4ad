// Leads to a branch of the home shell, and is marked while that branch is shown.
#pragma once

#include <optional>
#include <set>

#include "providers/app_router.h"
#include "toolkit/widgets/ui.h"

namespace app {

struct NavTarget {
  Branch branch;
  std::string label;
  const char *icon, *selectedIcon;
};

class NavTile : public ui::Component {
 public:
  enum class Form { row, column };
  /// `alsoFor`: branches that have no tile of their own, but light up this one.
  NavTile(NavTarget target, Form form, std::set<Branch> alsoFor = {});

 private:
  void showSelection(std::optional<Branch> shown);

  const NavTarget target_;
  const std::set<Branch> alsoFor_;
  std::shared_ptr<AppRouter> router_ = appRouterProvider();
  ui::El icon_;
};

}  // namespace app
