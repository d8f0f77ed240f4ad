/*
 * Lists screens and windows as rows to choose from, each with an icon that a small picture
 * replaces if one can be taken. The rows are complete before the first picture, so a choice never
 * depends on them. Pictures are taken one after another from the X server, and on other displays
 * the icons stay.
 */
#include "ui/widgets/room/screen_share/surface_list.h"

#include <algorithm>

#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif

using namespace ui;

namespace app {

constexpr Size kPicture{112, 63};

/// A picture no larger than its place. Null if the surface can't be seen: a window that is minimised or, without a
/// compositor, one that others may cover.
static cairo_surface_t* pictureOf(const media::Surface& surface, GtkWidget* shownIn) {
#ifdef GDK_WINDOWING_X11
  GdkDisplay* display = gtk_widget_get_display(shownIn);
  if (!GDK_IS_X11_DISPLAY(display)) return nullptr;
  if (!surface.isScreen && !gdk_screen_is_composited(gtk_widget_get_screen(shownIn))) return nullptr;
  GdkWindow* window = gdk_x11_window_foreign_new_for_display(display, surface.window);
  if (!window) return nullptr;
  // Surfaces are measured in device pixels, GDK in logical ones: at scale 2, a width of 1920
  // becomes 960.
  const int scale = gtk_widget_get_scale_factor(shownIn);
  const Size size{surface.width / scale, surface.height / scale};
  GdkPixbuf* whole = nullptr;
  gdk_x11_display_error_trap_push(display);  // a window that closes meanwhile would end the program
  if (gdk_window_is_viewable(window))
    whole = gdk_pixbuf_get_from_window(window, surface.x / scale, surface.y / scale, size.width, size.height);
  gdk_x11_display_error_trap_pop_ignored(display);
  g_object_unref(window);
  if (!whole) return nullptr;
  // The smaller ratio makes both sides fit: 800 by 600 gives 0.14 and 0.105, so at scale 1 the
  // picture is about 84 by 63.
  const double part = std::min(double(kPicture.width) / size.width, double(kPicture.height) / size.height);
  // Enlarged by the scale again, to be sharp on dense screens. At least one pixel is left even of
  // a very flat window, since a size of 0 can't be scaled to.
  GdkPixbuf* small = gdk_pixbuf_scale_simple(whole, std::max(1, int(size.width * part * scale)),
                                             std::max(1, int(size.height * part * scale)), GDK_INTERP_BILINEAR);
  cairo_surface_t* picture = gdk_cairo_surface_create_from_pixbuf(small, scale, nullptr);
  g_object_unref(whole);
  g_object_unref(small);
  return picture;
#else
  return nullptr;
#endif
}

SurfaceList::SurfaceList(std::vector<media::Surface> surfaces, std::function<void(media::Surface)> choose)
    : surfaces_(std::move(surfaces)) {
  const El list = column(4);
  for (const auto& surface : surfaces_) {
    // One icon for each surface, in the same order: `takePictures` finds both by one index.
    pictures_.push_back(icon(surface.isScreen ? "desktop_windows" : "web_asset", 24));
    const El picture =
        row(0, {pictures_.back().expand()}).expand(false).size(kPicture.width, kPicture.height).css("surface-picture");
    list.add(pressable(row(14, {picture, text(surface.name).expand()}), surface.name, "surface-row",
                       [choose, surface] { choose(surface); }));
  }
  setRoot(list);
  // Comes after `setRoot`, because the pictures are drawn for the root's display and scale.
  spawn(takePictures());
}

Task<void> SurfaceList::takePictures() {
  for (size_t i = 0; i < surfaces_.size(); ++i) {
    // Waits before each picture, so that the window can draw in between rather than stand still
    // for the whole list.
    co_await painted(root());
    cairo_surface_t* picture = pictureOf(surfaces_[i], root());
    if (!picture) continue;
    gtk_image_set_from_surface(pictures_[i].id("picture").as<GtkImage>(), picture);
    // The image holds its own reference, so this one is given up.
    cairo_surface_destroy(picture);
  }
}

}  // namespace app
