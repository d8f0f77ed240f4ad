/*
 * Draws a turning arc from the elapsed time alone, and lays such a ring over a button's caption.
 * The first busy call moves the caption into an overlay and stores the ring on the button. Later
 * calls find it there and only switch what is seen.
 */
#include "toolkit/widgets/spinner.h"

#include <cmath>

namespace ui {

namespace {

class Spinner : public Custom {
 public:
  explicit Spinner(int size) : size_(size) { root().css("spinner").align(kCenter, kCenter).role(ATK_ROLE_ANIMATION); }
  Size minimum() const override { return {size_, size_}; }
  void draw(cairo_t* cr, Size size) override {
    const double seconds = time_.seconds();
    // Half the stroke lies outside the radius, so the ring stays within its size: 20 gives a width
    // of 2 and a radius of 9.
    const double width = std::max(2.0, size_ / 11.0), radius = (size_ - width) / 2;
    // The ends run after each other, so that the arc grows and shrinks while it turns.
    const double turn = std::fmod(seconds / 1.4, 1) * 2 * G_PI;
    // Swings between 0.3 π and 1.5 π, so the ring neither closes nor vanishes.
    const double arc = G_PI * (0.9 + 0.6 * std::cos(seconds * 2.6));
    GdkRGBA color;
    gtk_style_context_get_color(gtk_widget_get_style_context(root()), gtk_widget_get_state_flags(root()), &color);
    gdk_cairo_set_source_rgba(cr, &color);
    cairo_set_line_width(cr, width);
    cairo_set_line_cap(cr, CAIRO_LINE_CAP_ROUND);
    cairo_arc(cr, size.width / 2.0, size.height / 2.0, radius, turn - arc / 2, turn + arc / 2);
    cairo_stroke(cr);
  }

 private:
  int size_;
  FrameTime time_{root()};
};

}  // namespace

El spinner(int size) { return make<Spinner>(size); }

void setBusy(El button, bool busy) {
  button.enabled(!busy).css("busy", busy);
  auto* ring = static_cast<GtkWidget*>(g_object_get_data(button.as<GObject>(), "ring"));
  if (!ring && !busy) return;
  if (!ring) {  // lies over the caption, which keeps the button's size
    const El caption = button.child(), overlay = gtk_overlay_new();
    // Removal drops the button's reference; this one keeps the caption alive until the overlay
    // holds it.
    g_object_ref(caption.as<GObject>());
    gtk_container_remove(button.as<GtkContainer>(), caption);
    button.add(overlay.add(caption));
    g_object_unref(caption.as<GObject>());
    gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), ring = spinner(20));
    g_object_set_data(button.as<GObject>(), "ring", ring);
  }
  El(ring).visible(busy);
  gtk_widget_set_opacity(button.child().child(), busy ? 0 : 1);
}

}  // namespace ui
