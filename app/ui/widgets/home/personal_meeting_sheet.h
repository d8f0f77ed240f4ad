// The user's own room at a glance: its id to pass on, and what one can do with it.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

Task<void> showPersonalMeetingSheet(ui::Component& page);

}  // namespace app
