#include "ui/pages/splash/splash_page.h"

namespace app {

SplashPage::SplashPage() {
  setRoot(ui::column(0, {ui::text("QARN Meeting", "headline")
                             .align(GTK_ALIGN_CENTER, GTK_ALIGN_CENTER)
                             .expand(true, true)})
              .css("splash"));
}

}  // namespace app
