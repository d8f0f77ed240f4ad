// The X server's own mouse and keyboard: what is done with them lands where it would for a person, whichever window or
// program is there.
#pragma once

#include <X11/extensions/XTest.h>
#include <gdk/gdkx.h>

#include <ranges>

#include "support/driver.h"

namespace driver {

/// In the middle of the widget, on the screen.
inline std::pair<int, int> placeOf(GtkWidget* widget) {
  GtkWidget* top = gtk_widget_get_toplevel(widget);
  int x = 0, y = 0;
  gtk_widget_translate_coordinates(widget, top, gtk_widget_get_allocated_width(widget) / 2,
                                   gtk_widget_get_allocated_height(widget) / 2, &x, &y);
  gdk_window_get_root_coords(gtk_widget_get_window(top), x, y, &x, &y);
  return {x, y};
}

inline void moveMouse(std::pair<int, int> place) {
  Display* display = gdk_x11_get_default_xdisplay();
  XTestFakeMotionEvent(display, -1, place.first, place.second, CurrentTime);
  XSync(display, False);
}

/// False also if the widget lies outside the screen, where no mouse comes.
inline bool isMouseOn(GtkWidget* widget) {
  GdkDevice* mouse = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
  int x = 0, y = 0;
  gdk_device_get_position(mouse, nullptr, &x, &y);
  return std::pair(x, y) == placeOf(widget);
}

/// Where the mouse is, and waits until this program has dealt with it. False: another one got the press.
inline bool pressMouse(int times = 1) {
  static int dealtWith;
  dealtWith = 0;
  const auto deal = +[](GdkEvent* event, gpointer) {
    gtk_main_do_event(event);
    dealtWith += event->type == GDK_BUTTON_RELEASE;
  };
  gdk_event_handler_set(deal, nullptr, nullptr);
  Display* display = gdk_x11_get_default_xdisplay();
  for (int i = 0; i < times; ++i)
    for (const bool down : {true, false}) XTestFakeButtonEvent(display, 1, down, CurrentTime);
  XFlush(display);
  return waitFor([&] { return dealtWith >= times; }, std::chrono::seconds(5));
}

/// From where the mouse is. In steps, between which the window manager may move the window along.
inline void dragMouse(int right, int down) {
  Display* display = gdk_x11_get_default_xdisplay();
  constexpr int kSteps = 5;
  XTestFakeButtonEvent(display, 1, True, CurrentTime);
  for (int i = 0; i < kSteps; ++i) {
    settle();
    XTestFakeRelativeMotionEvent(display, right / kSteps, down / kSteps, CurrentTime);
  }
  settle();
  XTestFakeButtonEvent(display, 1, False, CurrentTime);
  settle();
}

/// Keys by their names, all together: {"Alt_L", "F9"}.
inline void strike(const std::vector<std::string>& keys) {
  Display* display = gdk_x11_get_default_xdisplay();
  const auto turn = [&](const std::string& key, bool down) {
    XTestFakeKeyEvent(display, XKeysymToKeycode(display, gdk_keyval_from_name(key.c_str())), down, CurrentTime);
  };
  for (const auto& key : keys) turn(key, true);
  for (const auto& key : keys | std::views::reverse) turn(key, false);
  settle();
}

}  // namespace driver
