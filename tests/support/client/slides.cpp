// Another program on somebody's desktop: a window with their slides. Each line of its input brings it to the
// front; it ends with its input. It writes a line once it is there.
#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <gtk/gtk.h>
#include <unistd.h>

static gboolean obey(int input, GIOCondition, gpointer window) {
  char line = 0;
  if (read(input, &line, 1) != 1) exit(0);
  gtk_window_present_with_time(GTK_WINDOW(window), gdk_x11_get_server_time(gtk_widget_get_window(GTK_WIDGET(window))));
  return G_SOURCE_CONTINUE;
}

int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  GtkWidget* window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_title(GTK_WINDOW(window), "Quarterly results");
  gtk_container_add(GTK_CONTAINER(window), gtk_image_new_from_file("docs/meeting.png"));
  g_signal_connect(window, "map-event", G_CALLBACK(+[] { return write(STDOUT_FILENO, "\n", 1) != 1; }), nullptr);
  gtk_widget_show_all(window);
  g_unix_fd_add(STDIN_FILENO, GIOCondition(G_IO_IN | G_IO_HUP), obey, window);
  gtk_main();
}
