// Keeps the user from doing anything else while something is on its way.
#pragma once

#include <memory>

#include "toolkit/widgets/ui.h"

namespace app {

/// Covers everything as long as the result lives. It is seen only when that takes a while.
std::shared_ptr<void> coverWindow(GtkWidget* context);

}  // namespace app
