#include "ui/widgets/room/joining_indicator.h"

#include <cmath>

#include "core/utils/pattern.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

namespace {

constexpr double kPeriod = 2.4;  // seconds

/// Rings that leave the logo and fade, while it breathes.
class Sonar : public Custom {
 public:
  Sonar() {
    GtkWidget* picture = brandPicture("logomark.svg", 64, -1);
    g_object_ref_sink(picture);
    cairo_surface_t* logo = nullptr;
    g_object_get(picture, "surface", &logo, nullptr);
    logo_.reset(logo);
    gtk_widget_destroy(picture);
    g_object_unref(picture);
    root().align(kCenter);
  }

 protected:
  Size minimum() const override { return {176, 176}; }
  void draw(cairo_t* cr, Size size) override {
    constexpr int kRings = 3;
    constexpr double kSmallest = 44;
    const double largest = std::min(size.width, size.height) / 2., t = time_.runs() ? time_.seconds() / kPeriod : .35;
    const Color color = AppColors::primary();
    cairo_set_line_width(cr, 2);
    for (int i = 0; i < kRings; ++i) {
      const double phase = std::fmod(double(i) / kRings + t, 1), opacity = .3 * (1 - phase);
      const double reached = 1 - std::pow(1 - phase, 3);
      cairo_set_source_rgba(cr, (color >> 16 & 255) / 255., (color >> 8 & 255) / 255., (color & 255) / 255., opacity);
      cairo_arc(cr, size.width / 2., size.height / 2., kSmallest + reached * (largest - kSmallest - 1), 0, 2 * G_PI);
      cairo_stroke(cr);
    }
    drawLogo(cr, size, 1 + .04 * std::sin(2 * G_PI * t));
  }

 private:
  void drawLogo(cairo_t* cr, Size size, double scale) {
    double density = 1;
    cairo_surface_get_device_scale(logo_.get(), &density, nullptr);
    cairo_translate(cr, size.width / 2., size.height / 2.);
    cairo_scale(cr, scale, scale);
    cairo_set_source_surface(cr, logo_.get(), -cairo_image_surface_get_width(logo_.get()) / density / 2,
                             -cairo_image_surface_get_height(logo_.get()) / density / 2);
    cairo_paint(cr);
  }

  std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> logo_{nullptr, cairo_surface_destroy};
  FrameTime time_{root()};
};

/// A wave runs through them.
class Dots : public Custom {
 public:
  Dots() { root().role(ATK_ROLE_ANIMATION); }

 protected:
  Size minimum() const override {
    Size size;
    pango_layout_get_pixel_size(written("...").get(), &size.width, &size.height);
    return size;
  }
  void draw(cairo_t* cr, Size size) override {
    const auto dot = written(".");
    for (int i = 0; i < 3; ++i) {
      const double wave = .5 + .5 * std::sin(2 * G_PI * time_.seconds() / kPeriod - i * G_PI / 3);
      cairo_set_source_rgba(cr, 1, 1, 1, time_.runs() ? .25 + .75 * wave : 1);
      cairo_move_to(cr, size.width / 3. * i, 0);
      pango_cairo_show_layout(cr, dot.get());
    }
  }

 private:
  std::unique_ptr<PangoLayout, void (*)(gpointer)> written(const char* text) const {
    return {gtk_widget_create_pango_layout(root(), text), g_object_unref};
  }
  FrameTime time_{root()};
};

}  // namespace

El joiningIndicator(const std::string& title, const std::string& subtitle) {
  static const Pattern ellipsis(R"((\.|…)+\s*$)");
  const El name = text(ellipsis.replace(title, ""));
  return column(0, {make<Sonar>(), row(0, {name, make<Dots>()}).css("joining-title").align(kCenter),
                    paragraph(subtitle, "joining-subtitle").centered()})
      .css("joining")
      .align(kCenter, kCenter)
      .expand(true, true)
      .id("joining");
}

}  // namespace app
