// A row that says what its switch is for, and takes clicks for it.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// `content` holds the switch. The row is for the pointer; keyboard and screen reader have the switch itself.
ui::El switchRow(ui::El content, ui::El toggle);

}  // namespace app
