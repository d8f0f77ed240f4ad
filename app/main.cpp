// The entry of the application module, which the host program loads and runs.
#include "app.h"
#include "core/utils/redaction.h"
#include "toolkit/async/keep_running.h"
#include "ui/theme/app_theme.h"

namespace app {

static void setUp() {
  keepSecretsOutOfTheLog();
  setUpTheme();
}

static Task<void> start(ModuleHost host) {
  co_await KeepRunning::nothingLeft();  // of a window that has just been closed
  authNotifierProvider()->restore();
  new ZunaroApp(host);  // belongs to the window
}

}  // namespace app

extern "C" {
extern const app::ModuleEntry module_entry;
const app::ModuleEntry module_entry = {app::setUp, app::start};
}
