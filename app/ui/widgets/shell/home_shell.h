// The frame around the pages that one reaches from everywhere: a rail at the side of a wide window,
// a bar at the bottom of a narrow one.
#pragma once

#include "providers/app_router.h"
#include "ui/widgets/shell/page_stack.h"

namespace app {

class HomeShell : public ui::Component {
 public:
  HomeShell();

 private:
  void showPage(const Navigation& pages);

  PageStack* pages_ = new PageStack;
};

}  // namespace app
