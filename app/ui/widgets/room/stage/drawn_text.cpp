/*
 * Lays a text out once as a single line, so that its size is known before it is drawn.
 */
#include "ui/widgets/room/stage/drawn_text.h"

#include "toolkit/widgets/long_text.h"

using namespace ui;

namespace app {

DrawnText::DrawnText(GtkWidget* widget, const std::string& text, double height, int maxWidth)
    : layout_(gtk_widget_create_pango_layout(widget, inOneLine(text).c_str()), g_object_unref) {
  PangoFontDescription* font = pango_font_description_new();
  // Pango counts 1024 units to a pixel, so 14 pixels become 14336.
  pango_font_description_set_absolute_size(font, height * PANGO_SCALE);
  pango_layout_set_font_description(layout_.get(), font);
  pango_font_description_free(font);
  pango_layout_set_ellipsize(layout_.get(), PANGO_ELLIPSIZE_END);
  // The ellipsis needs a width to work against, and only a text that is too wide gets one. A
  // negative `maxWidth` sets no limit.
  if (maxWidth >= 0 && size().width > maxWidth) pango_layout_set_width(layout_.get(), maxWidth * PANGO_SCALE);
}

Size DrawnText::size() const {
  Size size;
  pango_layout_get_pixel_size(layout_.get(), &size.width, &size.height);
  return size;
}

void DrawnText::draw(cairo_t* cr) const {
  cairo_set_source_rgb(cr, 1, 1, 1);
  pango_cairo_show_layout(cr, layout_.get());
}

}  // namespace app
