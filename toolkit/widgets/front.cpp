#include "toolkit/widgets/front.h"

#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif

namespace ui {

/// On X11, window managers compare the time with that of the last press or key, which another program may have got.
static guint32 now(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  if (surface && GDK_IS_X11_WINDOW(surface)) return gdk_x11_get_server_time(surface);
#endif
  return GDK_CURRENT_TIME;
}

void bringToFront(GtkWindow* window) { gtk_window_present_with_time(window, now(window)); }

void unminimise(GtkWindow* window) {
  if (!gtk_window_get_titlebar(window)) return gtk_window_deiconify(window);
  // GNOME, where the client draws its title bar, gives a window back only together with the keyboard.
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"  // nothing else knows the window of another program
  GdkWindow* other = gdk_screen_get_active_window(gtk_window_get_screen(window));
#pragma clang diagnostic pop
  bringToFront(window);
  if (!other) return;
  gdk_window_focus(other, now(window));
  g_object_unref(other);
}

}  // namespace ui
