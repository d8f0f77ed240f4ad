// The home page of a narrow window: who is signed in, the ways into a meeting, and what comes next.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class MobileHome : public ui::Component {
 public:
  /// Questions belong to `page`, because this widget goes when the window becomes wide.
  explicit MobileHome(ui::Component& page);
};

}  // namespace app
