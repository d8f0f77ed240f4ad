// Asks before what somebody has typed is lost.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// True: the user doesn't need it.
Task<bool> askToDiscard(GtkWidget* context);

}  // namespace app
