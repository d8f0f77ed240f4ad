/*
 * Draws a picture over its whole area, or shows a sign in its place. Each show() replaces both,
 * and draw() makes a cover of the right size when it is first needed and keeps it.
 */
#include "ui/widgets/room/chat/picture_view.h"

using namespace ui;

namespace app {

void PictureView::show(Picture picture, Size size) {
  root().clear();
  picture_ = std::move(picture);
  cover_ = nullptr;
  if (std::exchange(size_, size) != size) gtk_widget_queue_resize(root());
  gtk_widget_queue_draw(root());
}

// The other show() empties the root, so the sign can only be added after it.
void PictureView::show(El sign, Size size) {
  show(Picture(), size);
  root().add(sign.align(kCenter, kCenter));
}

void PictureView::draw(cairo_t* cr, Size size) {
  if (!picture_) return;
  // Counts in the screen's pixels: an area of 64 at a scale factor of 2 needs a cover of 128,
  // which is then drawn at one half to stay sharp. A new size or scale makes a new cover.
  const int scale = gtk_widget_get_scale_factor(root()), width = size.width * scale, height = size.height * scale;
  if (!cover_ || cairo_image_surface_get_width(cover_.get()) != width ||
      cairo_image_surface_get_height(cover_.get()) != height)
    cover_ = coverWith(picture_, width, height);
  cairo_scale(cr, 1. / scale, 1. / scale);
  cairo_set_source_surface(cr, cover_.get(), 0, 0);
  cairo_paint(cr);
}

}  // namespace app
