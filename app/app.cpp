#include "app.h"

#include "toolkit/widgets/layers.h"
#include "ui/pages/splash/splash_page.h"
#include "ui/theme/app_theme.h"

namespace app {

static Task<void> showLoginSoon(ui::Layers* layers) {
  co_await sleepFor(std::chrono::milliseconds(500));
  layers->setPage(ui::text("login").align(GTK_ALIGN_CENTER, GTK_ALIGN_CENTER));
}

void openRoot(const ModuleHost& host) {
  setUpTheme();
  auto* layers = new ui::Layers;
  gtk_container_add(GTK_CONTAINER(host.window), layers->root());
  layers->setPage(ui::make<SplashPage>());
  gtk_widget_show_all(layers->root());
  spawn(showLoginSoon(layers));
}

}  // namespace app
