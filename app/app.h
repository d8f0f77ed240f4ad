// The root application: what stands around every page.
#pragma once

#include "toolkit/channel/module.h"

namespace app {

void openRoot(const ModuleHost& host);

}  // namespace app
