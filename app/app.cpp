#include "app.h"

#include "toolkit/widgets/layers.h"
#include "ui/pages/splash/splash_page.h"

namespace app {

extern "C" GResource* resources_get_resource();

static void setUpTheme() {
  g_resources_register(resources_get_resource());
  GtkCssProvider* css = gtk_css_provider_new();
  gtk_css_provider_load_from_resource(css, "/com/qarn/meeting/theme.css");
  gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(css),
                                            GTK_STYLE_PROVIDER_PRIORITY_USER);
  g_object_unref(css);
}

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
