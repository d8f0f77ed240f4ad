// The entry of the application module, which the host program loads and runs.
#include "app.h"
#include "ui/theme/app_theme.h"

namespace app {

static Task<void> start(ModuleHost host) {
  setUpTheme();
  authNotifierProvider()->restore();
  new ZunaroApp(host);  // belongs to the window
  co_return;
}

}  // namespace app

extern "C" {
extern const app::ModuleEntry module_entry;
const app::ModuleEntry module_entry = app::start;
}
