// What one sees first: the time, the ways into a meeting, and what comes next.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class HomePage : public ui::Component {
 public:
  HomePage();

 private:
  ui::El wide();
  Task<void> completeProfile();
};

}  // namespace app
