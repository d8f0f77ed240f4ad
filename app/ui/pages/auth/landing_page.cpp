/*
 * Builds two versions of one page, a card for wide windows and a column with an illustration for
 * narrow ones. Both are made once and stay in the page; a change of layout only switches which of
 * them is visible. Each has its own pair of buttons, made by the same function.
 */
#include "ui/pages/auth/landing_page.h"

#include "config/app_version.h"
#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

namespace {

El actions(const char* signInLook) {
  // The click handlers keep the bare pointer, so a location has to be a string literal or live as
  // long as the button.
  const auto push = [](const char* location) { return [location] { appRouterProvider()->push(location); }; };
  return column(12, {button(texts.landingJoinAMeeting, "filled", push("/guest-join")).id("guest-join"),
                     button(texts.authSignIn, signInLook, push("/login")).id("login")});
}

El wideCard() {
  const El card = column(28, {brandPicture("logomark.svg", -1, 96), actions("outlined landing-login"),
                              text(texts.landingVersion(appVersion()), "caption").align(kCenter)});
  return scroll(El(column(0, {limitWidth(420, card.css("card landing-card"))})).align(kFill, kCenter));
}

/// As large as there is room for.
class Illustration : public Custom {
 public:
  Illustration() { root().expand(true, true); }
  void draw(cairo_t* cr, Size size) override {
    const double width = gdk_pixbuf_get_width(picture_.get()), height = gdk_pixbuf_get_height(picture_.get());
    // The smaller ratio lets the whole picture fit. One of 1000 by 720 in an area of 500 by 600
    // gets min(0.5, 0.83) = 0.5, so it's drawn 500 by 360 and moved down by (600 - 360) / 2 = 120.
    const double scale = std::min(size.width / width, size.height / height);
    cairo_translate(cr, (size.width - scale * width) / 2, (size.height - scale * height) / 2);
    cairo_scale(cr, scale, scale);
    gdk_cairo_set_source_pixbuf(cr, picture_.get(), 0, 0);
    cairo_paint(cr);
  }

 private:
  const std::shared_ptr<GdkPixbuf> picture_{
      gdk_pixbuf_new_from_resource_at_scale("/com/qarn/meeting/brand/landing_illustration.svg", -1, 720, TRUE, nullptr),
      g_object_unref};
};

El narrowPage() {
  return column(16, {brandPicture("hlogo.png", -1, 40), paragraph(texts.landingBlurb, "landing-blurb").size(300, -1),
                     make<Illustration>(), actions("outlined")})
      .css("landing-narrow");
}

}  // namespace

El landingPage() {
  const El wide = wideCard(), narrow = narrowPage();
  const El page = column(0, {wide, narrow.expand(true, true)}).css("page");
  followLayout(page, [=](bool isWide) {
    wide.visible(isWide);
    narrow.visible(!isWide);
  });
  return page;
}

}  // namespace app
