// The user's own room in a narrow window; in a wide one it is a tab of the meetings page.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

ui::El personalRoomPage();

}  // namespace app
