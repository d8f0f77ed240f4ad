// The home page of a narrow window: who one is, the ways into a meeting, and what comes next.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class MobileHome : public ui::Component {
 public:
  /// `page` asks the questions: this one goes when the window becomes wide.
  explicit MobileHome(ui::Component& page);
};

}  // namespace app
