// Which page stands at which route.
#pragma once

#include "core/router/navigation.h"
#include "toolkit/widgets/ui.h"

namespace app {

ui::El buildPage(const OpenPage& page);

}  // namespace app
