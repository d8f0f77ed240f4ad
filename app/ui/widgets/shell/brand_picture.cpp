/*
 * Loads a picture from the program's resources in device pixels and hands it to GTK with the scale
 * attached, so that it keeps its intended size on a scaled screen.
 */
#include "ui/widgets/shell/brand_picture.h"

#include "config/brand_config.h"

namespace app {

ui::El brandPicture(const char* file, int width, int height) {
  const ui::El image = gtk_image_new();
  const int scale = gtk_widget_get_scale_factor(image);
  const std::string path = std::string("/com/qarn/meeting/brand/") + file;
  // At scale 2 a height of 44 loads 88 pixels; -1 is passed on unscaled, as it stands for "in
  // proportion".
  const auto pixels = [scale](int size) { return size < 0 ? -1 : size * scale; };
  GdkPixbuf* picture =
      gdk_pixbuf_new_from_resource_at_scale(path.c_str(), pixels(width), pixels(height), TRUE, nullptr);
  cairo_surface_t* surface = gdk_cairo_surface_create_from_pixbuf(picture, scale, nullptr);
  gtk_image_set_from_surface(image.as<GtkImage>(), surface);
  cairo_surface_destroy(surface);
  g_object_unref(picture);
  return image.label(BrandConfig::current().appName);
}

}  // namespace app
