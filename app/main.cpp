// The entry of the application module.
#include "app.h"
#include "toolkit/channel/module.h"

namespace app {

static Task<void> start(ModuleHost host) {
  openRoot(host);
  co_return;
}

}  // namespace app

extern "C" {
extern const app::ModuleEntry module_entry;
const app::ModuleEntry module_entry = app::start;
}
