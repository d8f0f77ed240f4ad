// The signed-in user's picture, which opens a menu with the account's own actions.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class ProfileMenu : public ui::Component {
 public:
  ProfileMenu();
};

}  // namespace app
