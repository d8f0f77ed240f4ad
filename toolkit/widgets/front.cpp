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

void bringToFront(GtkWindow* window) {
  gtk_window_set_accept_focus(window, TRUE);  // it may have come back without the keyboard just now
  gtk_window_present_with_time(window, now(window));
}

void sendToBack(GtkWindow* window) {
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  gdk_window_lower(surface);
#ifdef GDK_WINDOWING_X11
  if (!GDK_IS_X11_WINDOW(surface)) return;
  // GNOME passes over that while another program is in use, but not over a taskbar's request.
  constexpr long kFromTaskbar = 2;
  XEvent request{.xclient = {.type = ClientMessage,
                             .window = GDK_WINDOW_XID(surface),
                             .message_type = gdk_x11_get_xatom_by_name("_NET_RESTACK_WINDOW"),
                             .format = 32,
                             .data = {.l = {kFromTaskbar, 0, Below}}}};
  XSendEvent(GDK_WINDOW_XDISPLAY(surface), gdk_x11_get_default_root_xwindow(), False,
             SubstructureRedirectMask | SubstructureNotifyMask, &request);
#endif
}

static gboolean acceptKeyboard(gpointer window) {
  gtk_window_set_accept_focus(GTK_WINDOW(window), TRUE);
  return G_SOURCE_REMOVE;
}

static gboolean followState(GtkWidget* window, GdkEventWindowState* event) {
  if (event->new_window_state & GDK_WINDOW_STATE_ICONIFIED) return FALSE;
  g_signal_handlers_disconnect_by_func(window, gpointer(followState), nullptr);
  // The offer of the keyboard comes just after this, and may have to wait on a busy machine.
  g_timeout_add_full(GDK_PRIORITY_EVENTS + 1, 300, acceptKeyboard, g_object_ref(window), g_object_unref);
  return FALSE;
}

/// As GNOME and its relatives leave a minimised window, and so don't hear when it asks to be mapped again.
static bool isStillMapped(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  XWindowAttributes now{};
  if (surface && GDK_IS_X11_WINDOW(surface))
    XGetWindowAttributes(GDK_WINDOW_XDISPLAY(surface), GDK_WINDOW_XID(surface), &now);
  return now.map_state == IsViewable;
#else
  return false;
#endif
}

void unminimise(GtkWindow* window) {
  // Window managers give a window back and then the keyboard, too, unless it is refused.
  gtk_window_set_accept_focus(window, FALSE);
  g_signal_connect(window, "window-state-event", G_CALLBACK(followState), nullptr);
  // GNOME and Cinnamon give it back only when asked for the keyboard, too. KDE doesn't forget that the keyboard was
  // refused then, and would pass over the next call to the front.
  if (isStillMapped(window))
    gtk_window_present_with_time(window, now(window));
  else
    gtk_window_deiconify(window);
}

#ifdef GDK_WINDOWING_X11
static GdkFilterReturn followWorkspace(GdkXEvent* event, GdkEvent*, gpointer surface) {
  const XEvent& news = *static_cast<XEvent*>(event);
  if (news.type == PropertyNotify && news.xproperty.atom == gdk_x11_get_xatom_by_name("_NET_CURRENT_DESKTOP") &&
      !gdk_window_is_destroyed(GDK_WINDOW(surface)))
    gdk_x11_window_move_to_current_desktop(GDK_WINDOW(surface));
  return GDK_FILTER_CONTINUE;
}
#endif

app::Subscription followUser(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkWindow *surface = gtk_widget_get_window(GTK_WIDGET(window)), *screen = gdk_get_default_root_window();
  if (surface && GDK_IS_X11_WINDOW(surface)) {
    gdk_x11_window_move_to_current_desktop(surface);
    gdk_window_set_events(screen, GdkEventMask(gdk_window_get_events(screen) | GDK_PROPERTY_CHANGE_MASK));
    gdk_window_add_filter(screen, followWorkspace, g_object_ref(surface));
    return app::Subscription([=] {
      gdk_window_remove_filter(screen, followWorkspace, surface);
      g_object_unref(surface);
    });
  }
#endif
  return {};
}

}  // namespace ui
