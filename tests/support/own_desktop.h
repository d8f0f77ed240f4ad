// A screen that nobody else uses, with a window manager and another program: somebody's slides.
#pragma once

#include <gio/gio.h>
#include <glib-unix.h>
#include <unistd.h>

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "support/end_with_us.h"

/// `mutter` is GNOME's without its name, and so draws the title bars itself, as its relative on Cinnamon does.
enum class WindowManager { openbox, gnome, mutter };

class OwnDesktop {
 public:
  /// `slides`: the program that shows them.
  OwnDesktop(const std::string& slides, const std::string& size, WindowManager manager) : size_(size) {
    int ends[2];
    g_unix_open_pipe(ends, FD_CLOEXEC, nullptr);
    GSubprocessLauncher* launcher = g_subprocess_launcher_new(G_SUBPROCESS_FLAGS_STDERR_SILENCE);
    g_subprocess_launcher_take_fd(launcher, ends[1], 3);
    start(launcher, {"Xvfb", "-displayfd", "3", "-screen", "0", (size + "x24").c_str(), "-nolisten", "tcp"});
    name_ = ":";
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) name_ += digit;
    close(ends[0]);

    // Both say when they are ready: while one starts, it may miss a window, which is never shown then. On GNOME,
    // programs draw their own title bars, and know it by this name.
    const char* asGnome =
        "window=$(xprop -root _NET_SUPPORTING_WM_CHECK | grep -o '0x.*')\n"
        "xprop -id $window -f _NET_WM_NAME 8u -set _NET_WM_NAME 'GNOME Shell'\n"
        "exec xprop -id $window -spy _NET_WM_NAME";
    std::vector<const char*> command{"openbox", "--startup", "echo"};
    const char* asItself = "exec xprop -root -spy _NET_WM_NAME";
    if (manager != WindowManager::openbox)
      command = {"mutter", "--x11", "--", "sh", "-c", manager == WindowManager::gnome ? asGnome : asItself};
    windowManager_ =
        start(onScreen(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_PIPE | G_SUBPROCESS_FLAGS_STDERR_SILENCE)), command);
    awaitLine(windowManager_);
    slides_ = start(onScreen(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDIN_PIPE | G_SUBPROCESS_FLAGS_STDOUT_PIPE)),
                    {slides.c_str()});
    awaitLine(slides_);  // whatever is started later comes to the front, and has the focus to lose
  }
  OwnDesktop(const OwnDesktop&) = delete;
  ~OwnDesktop() {
    slowness_ = {};
    for (; !programs_.empty(); programs_.pop_back()) {
      g_subprocess_send_signal(programs_.back(), SIGTERM);
      g_subprocess_wait(programs_.back(), nullptr, nullptr);
      g_object_unref(programs_.back());
    }
  }

  const std::string& name() const { return name_; }  // as DISPLAY

  /// From now on, the window manager stops for this long, again and again.
  void slowDown(std::chrono::milliseconds pause) {
    slowness_ = std::jthread([this, pause](std::stop_token end) {
      while (!end.stop_requested()) {
        g_subprocess_send_signal(windowManager_, SIGSTOP);
        std::this_thread::sleep_for(pause);
        g_subprocess_send_signal(windowManager_, SIGCONT);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
      }
    });
  }
  /// A second monitor stands to the right of the first; each has half of the screen. GTK knows only the first: the
  /// second has no plug.
  void dock() {
    run("xrandr --setmonitor laptop $half/0x$height/0+0+0 screen;"
        "xrandr --setmonitor external $half/0x$height/0+$half+0 none");
  }
  /// It is gone again, and its half of the screen with it.
  void undock() {
    run("xrandr --newmode laptop 0 $half $half $half $half $height $height $height $height;"
        "xrandr --addmode screen laptop; xrandr --output screen --mode laptop; xrandr --delmonitor external");
  }
  /// Programs go by the monitor's name. They share nothing then without asking the desktop.
  void passForWayland() { run("xrandr --setmonitor XWAYLAND0 auto screen"); }
  /// The person turns to their slides.
  void workWithSlides() { tellSlides('\n'); }
  void minimiseSlides() { tellSlides('m'); }
  /// As the desktop itself does while the volume key is down. All keys go there.
  void holdKeyboard(bool on) { tellSlides(on ? 'h' : 'l'); }

 private:
  void tellSlides(char order) {
    g_output_stream_write(g_subprocess_get_stdin_pipe(slides_), &order, 1, nullptr, nullptr);
  }
  GSubprocessLauncher* onScreen(GSubprocessFlags flags) const {
    GSubprocessLauncher* launcher = g_subprocess_launcher_new(flags);
    g_subprocess_launcher_setenv(launcher, "DISPLAY", name_.c_str(), TRUE);
    g_subprocess_launcher_unsetenv(launcher, "G_SLICE");  // openbox uses freed memory itself
    return launcher;
  }
  GSubprocess* start(GSubprocessLauncher* launcher, std::vector<const char*> command) {
    command.push_back(nullptr);
    g_subprocess_launcher_set_child_setup(launcher, endWithUs, nullptr, nullptr);
    programs_.push_back(g_subprocess_launcher_spawnv(launcher, command.data(), nullptr));
    g_object_unref(launcher);  // and with it, our copy of what it hands over
    return programs_.back();
  }
  /// Knows half of the screen's width, and its height.
  void run(const std::string& commands) {
    const auto by = size_.find('x');
    const std::string sizes = "half=" + std::to_string(std::stoi(size_) / 2) + " height=" + size_.substr(by + 1) + ";";
    GSubprocessLauncher* launcher = onScreen(G_SUBPROCESS_FLAGS_STDOUT_SILENCE);
    g_subprocess_wait(start(launcher, {"sh", "-c", (sizes + commands).c_str()}), nullptr, nullptr);
  }
  /// Waits for the line with which a program says that it is ready.
  static void awaitLine(GSubprocess* program) {
    char line;
    g_input_stream_read(g_subprocess_get_stdout_pipe(program), &line, 1, nullptr, nullptr);
  }

  const std::string size_;
  std::string name_;
  std::vector<GSubprocess*> programs_;
  GSubprocess *windowManager_, *slides_;
  std::jthread slowness_;
};
