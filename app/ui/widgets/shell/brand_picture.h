#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// A picture of assets/brand at this height or width, sharp on every screen. -1: in proportion.
ui::El brandPicture(const char* file, int width, int height);

}  // namespace app
