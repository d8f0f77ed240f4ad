// A screen that nobody else uses, with a window manager and another program: somebody's slides.
#pragma once

#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <gtk/gtk.h>
#include <unistd.h>

#include <stdexcept>
#include <string>

class OwnDesktop {
 public:
  OwnDesktop() {
    gtk_init(nullptr, nullptr);
    int ends[2];
    g_unix_open_pipe(ends, FD_CLOEXEC, nullptr);
    GSubprocessLauncher* launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_STDERR_SILENCE);
    g_subprocess_launcher_take_fd(launcher, ends[1], 3);
    screen_ = g_subprocess_launcher_spawn(launcher, nullptr, "Xvfb", "-displayfd", "3", "-screen", "0", "1920x1200x24",
                                          "-nolisten", "tcp", nullptr);
    g_object_unref(launcher);  // and with it, our copy of the end that is written to
    std::string number(16, '\0');
    number.resize(std::max<ssize_t>(0, read(ends[0], number.data(), number.size())));
    close(ends[0]);
    if (number.empty()) throw std::runtime_error("no screen");
    name_ = ":" + number.substr(0, number.find('\n'));

    launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_STDERR_SILENCE);
    g_subprocess_launcher_setenv(launcher, "DISPLAY", name_.c_str(), TRUE);
    windowManager_ = g_subprocess_launcher_spawn(launcher, nullptr, "openbox", nullptr);
    g_object_unref(launcher);

    display_ = gdk_display_open(name_.c_str());
    if (!display_) throw std::runtime_error("cannot draw on " + name_);
    slides_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_screen(GTK_WINDOW(slides_), gdk_display_get_default_screen(display_));
    gtk_window_set_title(GTK_WINDOW(slides_), "Quarterly results");
    gtk_container_add(GTK_CONTAINER(slides_), gtk_image_new_from_file("docs/meeting.png"));
    gtk_widget_show_all(slides_);
    gdk_display_flush(display_);
  }
  OwnDesktop(const OwnDesktop&) = delete;
  ~OwnDesktop() {
    gtk_widget_destroy(slides_);
    gdk_display_close(display_);
    for (GSubprocess* program : {windowManager_, screen_}) {
      g_subprocess_send_signal(program, SIGTERM);
      g_subprocess_wait(program, nullptr, nullptr);
      g_object_unref(program);
    }
  }

  const std::string& name() const { return name_; }  // as DISPLAY

  /// The person turns to their slides.
  void workWithSlides() {
    GdkWindow* window = gtk_widget_get_window(slides_);
    gtk_window_present_with_time(GTK_WINDOW(slides_), gdk_x11_get_server_time(window));
    gdk_display_flush(display_);
  }

 private:
  std::string name_;
  GSubprocess *screen_, *windowManager_;
  GdkDisplay* display_;
  GtkWidget* slides_;
};
