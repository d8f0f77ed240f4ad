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

}  // namespace ui
