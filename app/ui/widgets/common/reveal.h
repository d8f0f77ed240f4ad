// For what appears or grows in a page that scrolls.
#pragma once

#include "toolkit/widgets/component.h"

namespace app {

/// Scrolls to where one sees all of it, once it has its new size.
Task<void> reveal(ui::Component& part);

}  // namespace app
