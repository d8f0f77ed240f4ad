#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Welcomes a visitor: join a meeting as a guest, or sign in.
ui::El landingPage();

}  // namespace app
