#include "ui/pages/splash/splash_page.h"

#include "ui/theme/app_theme.h"
#include "ui/widgets/shell/brand_picture.h"

namespace app {

using namespace ui;

SplashPage::SplashPage() {
  const El wide = brandPicture("login_logo.svg", -1, 51);
  const El narrow = column(24, {brandPicture("logomark.svg", -1, 110), brandPicture("wordmark.svg", 142, -1)});
  const El brand = column(0, {wide, narrow}).align(kCenter, kCenter).expand(true, true);
  setRoot(column(0, {brand}).css("splash"));
  followLayout(root(), [=](bool isWide) {
    wide.visible(isWide);
    narrow.visible(!isWide);
  });
  spawn(moveOn());
}

/// As soon as it is known who is signed in, but not before the page has been seen.
Task<void> SplashPage::moveOn() {
  co_await painted(root());
  watch(root(), authNotifierProvider(), [this](const AuthState& auth) {
    // A link may have taken the user elsewhere already.
    if (auth.isLoading() || router_->state().top().route.name() != "splash") return;
    router_->go(auth.user() ? "/home" : "/login");
  });
}

}  // namespace app
