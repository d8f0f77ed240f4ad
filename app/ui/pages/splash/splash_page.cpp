#include "ui/pages/splash/splash_page.h"

#include "ui/theme/app_theme.h"
#include "ui/widgets/shell/brand_picture.h"

namespace app {

using namespace ui;

SplashPage::SplashPage() {
  const El wide = brandPicture("login_logo.svg", -1, 51);
  const El narrow =
      column(24, {brandPicture("logomark.svg", -1, 110), brandPicture("wordmark.svg", 142, -1)});
  const El brand = column(0, {wide, narrow}).align(kCenter, kCenter).expand(true, true);
  setRoot(column(0, {brand}).css("splash"));
  followLayout(root(), [=](bool isWide) {
    wide.visible(isWide);
    narrow.visible(!isWide);
  });
  gtk_widget_add_tick_callback(root(), frame, this, nullptr);
}

/// Runs before each frame. The page has been seen when the second one comes.
gboolean SplashPage::frame(GtkWidget* root, GdkFrameClock*, gpointer data) {
  auto* self = static_cast<SplashPage*>(data);
  if (!std::exchange(self->painted_, true)) return G_SOURCE_CONTINUE;
  watch(root, authNotifierProvider(), [self](const AuthState& auth) { self->moveOn(auth); });
  return G_SOURCE_REMOVE;
}

void SplashPage::moveOn(const AuthState& auth) {
  // A link may have taken the user elsewhere already.
  if (auth.isLoading() || router_->state().top().route.name() != "splash") return;
  router_->go(auth.user() ? "/home" : "/login");
}

}  // namespace app
