#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// The camera's picture beside the settings, equally high.
class LobbyColumns : public ui::Custom {
 public:
  LobbyColumns(ui::El preview, ui::El settings) { root().add({preview, settings}); }

 protected:
  int heightFor(int width) const override;
  void layout(const GtkAllocation& area) override;
};

}  // namespace app
