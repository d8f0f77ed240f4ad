// Another program on somebody's desktop: a window with their slides, whose picture can be dragged out. Each line of its
// input brings it to the front, or minimises it ("m"), or has it take hold of the keyboard ("h") and let go again
// ("l"). It ends with its input. It writes a line once it is there.
#include "support/mouse.h"  // before the X server's headers, which take names from it

#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <gtk/gtk.h>
#include <unistd.h>

static gboolean obey(int input, GIOCondition, gpointer window) {
  char line = 0;
  if (read(input, &line, 1) != 1) exit(0);
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  GdkSeat* seat = gdk_display_get_default_seat(gdk_display_get_default());
  if (line == 'h')
    gdk_seat_grab(seat, surface, GDK_SEAT_CAPABILITY_KEYBOARD, FALSE, nullptr, nullptr, nullptr, nullptr);
  else if (line == 'l')
    gdk_seat_ungrab(seat);
  else if (line == 'm')
    gtk_window_iconify(GTK_WINDOW(window));
  else
    gtk_window_present_with_time(GTK_WINDOW(window), gdk_x11_get_server_time(surface));
  return G_SOURCE_CONTINUE;
}

static void give(GtkWidget*, GdkDragContext*, GtkSelectionData* data) {
  char* folder = g_get_current_dir();
  char* picture = g_strdup_printf("file://%s/docs/meeting.png", folder);
  char* all[] = {picture, nullptr};
  gtk_selection_data_set_uris(data, all);
  g_free(picture);
  g_free(folder);
}

int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  // With the first key of all, GNOME's window manager learns the keyboard anew, and may miss the next one however long
  // strike() waits.
  for (const bool down : {true, false}) driver::turnKey("Shift_L", down);
  GtkWidget* window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_title(GTK_WINDOW(window), "Quarterly results");
  gtk_container_add(GTK_CONTAINER(window), gtk_image_new_from_file("docs/meeting.png"));
  gtk_drag_source_set(window, GDK_BUTTON1_MASK, nullptr, 0, GDK_ACTION_COPY);
  gtk_drag_source_add_uri_targets(window);
  g_signal_connect(window, "drag-data-get", G_CALLBACK(give), nullptr);
  g_signal_connect(window, "map-event", G_CALLBACK(+[] { return write(STDOUT_FILENO, "\n", 1) != 1; }), nullptr);
  gtk_widget_show_all(window);
  g_unix_fd_add(STDIN_FILENO, GIOCondition(G_IO_IN | G_IO_HUP), obey, window);
  gtk_main();
}
