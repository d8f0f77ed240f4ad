// For what appears or grows in a page that scrolls.
#pragma once

#include "toolkit/widgets/component.h"

namespace app {

/// Scrolls until all of it can be seen, once it has its new size.
Task<void> reveal(ui::Component& part);

}  // namespace app
