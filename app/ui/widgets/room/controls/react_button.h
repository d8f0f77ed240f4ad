// Sends an emoji to everybody, or raises the user's hand.
#pragma once

#include "providers/preferences/display_prefs_provider.h"
#include "ui/widgets/room/controls/bar_button.h"

namespace app {

class ReactButton : public ui::Component {
 public:
  ReactButton();
};

/// Above `opener`; in a narrow window a sheet.
Task<void> chooseReaction(ui::El opener);

}  // namespace app
