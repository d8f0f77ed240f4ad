// A window manager, and a window that somebody may want to show to others.
#pragma once

#include <gtk/gtk.h>

class DesktopWindow {
 public:
  DesktopWindow(const char* title, const char* picture) {
    gtk_init(nullptr, nullptr);
    windowManager_ = g_subprocess_new(G_SUBPROCESS_FLAGS_STDERR_SILENCE, nullptr, "openbox", nullptr);
    window_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_title(GTK_WINDOW(window_), title);
    gtk_container_add(GTK_CONTAINER(window_), gtk_image_new_from_file(picture));
    gtk_widget_show_all(window_);
  }
  DesktopWindow(const DesktopWindow&) = delete;
  ~DesktopWindow() {
    gtk_widget_destroy(window_);
    g_subprocess_send_signal(windowManager_, SIGTERM);
    g_subprocess_wait(windowManager_, nullptr, nullptr);
    g_object_unref(windowManager_);
  }

 private:
  GSubprocess* windowManager_;
  GtkWidget* window_;
};
