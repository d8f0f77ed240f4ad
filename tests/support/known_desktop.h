// What GTK reads from the screen before it asks a window manager for something, or goes by what that says.
#pragma once

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <glib.h>

#include <string>
#include <vector>

class KnownDesktop {
 public:
  /// Names of the extended window manager hints, as "_NET_WORKAREA".
  explicit KnownDesktop(const std::vector<std::string>& hints) {
    std::vector<long> known;
    for (const auto& hint : hints) known.push_back(long(atom(hint)));
    say("_NET_SUPPORTED", known, XA_ATOM);
    for (const Window window : {root_, self_}) say("_NET_SUPPORTING_WM_CHECK", {long(self_)}, XA_WINDOW, window);
    XSelectInput(display_, root_, SubstructureNotifyMask);
    XSync(display_, False);
  }
  KnownDesktop(const KnownDesktop&) = delete;
  ~KnownDesktop() {
    XDestroyWindow(display_, self_);
    XSync(display_, False);
    XCloseDisplay(display_);
    while (g_main_context_iteration(nullptr, FALSE));  // GTK goes by it until it hears that it is gone
  }

  void say(const std::string& hint, const std::vector<long>& values) {
    say(hint, values, XA_CARDINAL);
    XSync(display_, False);
  }
  /// When the user has asked for the window that wants to come to the front: the X server's time. 0 if it doesn't say,
  /// and if none wants to.
  long timeOfWish() {
    XEvent event;
    while (XCheckTypedEvent(display_, ClientMessage, &event))
      if (event.xclient.message_type == atom("_NET_ACTIVE_WINDOW")) return event.xclient.data.l[1];
    return 0;
  }

 private:
  Atom atom(const std::string& name) { return XInternAtom(display_, name.c_str(), False); }
  void say(const std::string& hint, const std::vector<long>& values, Atom type, Window window = 0) {
    XChangeProperty(display_, window ? window : root_, atom(hint), type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(values.data()), int(values.size()));
  }

  Display* display_ = XOpenDisplay(nullptr);
  const Window root_ = DefaultRootWindow(display_), self_ = XCreateSimpleWindow(display_, root_, 0, 0, 1, 1, 0, 0, 0);
};
