#include "support/mouse.h"

#include <X11/extensions/XTest.h>
#include <gdk/gdkx.h>

#include <ranges>

namespace driver {

static Display* server() { return gdk_x11_get_default_xdisplay(); }

/// Of a widget's part, given in pixels from its corner.
static std::pair<int, int> onScreen(GtkWidget* widget, int x, int y) {
  GtkWidget* window = gtk_widget_get_toplevel(widget);
  gtk_widget_translate_coordinates(widget, window, x, y, &x, &y);
  gdk_window_get_root_coords(gtk_widget_get_window(window), x, y, &x, &y);
  return {x, y};
}

std::pair<int, int> placeOf(GtkWidget* widget) {
  return onScreen(widget, gtk_widget_get_allocated_width(widget) / 2, gtk_widget_get_allocated_height(widget) / 2);
}

bool covers(GtkWidget* widget, std::pair<int, int> place) {
  const auto [left, top] = onScreen(widget, 0, 0);
  const int x = place.first - left, y = place.second - top;
  return x >= 0 && y >= 0 && x < gtk_widget_get_allocated_width(widget) && y < gtk_widget_get_allocated_height(widget);
}

bool isInView(GtkWidget* widget) {
  for (GtkWidget* around = widget; around; around = gtk_widget_get_parent(around))
    if ((GTK_IS_SCROLLED_WINDOW(around) || GTK_IS_WINDOW(around)) && !covers(around, placeOf(widget))) return false;
  return true;
}

void moveMouse(std::pair<int, int> place) {
  XTestFakeMotionEvent(server(), -1, place.first, place.second, CurrentTime);
  XSync(server(), False);
}

std::pair<int, int> placeOfMouse() {
  GdkDevice* mouse = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
  int x = 0, y = 0;
  gdk_device_get_position(mouse, nullptr, &x, &y);
  return {x, y};
}

static int releases;
static GtkWidget* taker;

/// Presses, and waits until `deal` has had the last event of it.
static bool press(int times, const std::function<void(GdkEvent*)>& deal) {
  releases = 0, taker = nullptr;
  const auto listen = +[](GdkEvent* event, gpointer deal) {
    if (event->type == GDK_BUTTON_PRESS) taker = gtk_get_event_widget(event);
    const bool isRelease = event->type == GDK_BUTTON_RELEASE;
    (*static_cast<const std::function<void(GdkEvent*)>*>(deal))(event);
    releases += isRelease;
  };
  gdk_event_handler_set(listen, gpointer(&deal), nullptr);
  for (int i = 0; i < times; ++i)
    for (const bool down : {true, false}) XTestFakeButtonEvent(server(), 1, down, CurrentTime);
  XFlush(server());
  const bool isOver = waitFor([&] { return releases >= times; }, std::chrono::seconds(5));
  gdk_event_handler_set(+[](GdkEvent* event, gpointer) { gtk_main_do_event(event); }, nullptr, nullptr);
  return isOver;
}

bool pressMouse(int times, const std::function<bool()>& isThere) {
  // Two presses close to each other are a double click, so a person who means two takes the time.
  static std::pair<int, int> last;
  static gint64 time = 0;
  int pause = 0, distance = 0;
  g_object_get(gtk_settings_get_default(), "gtk-double-click-time", &pause, "gtk-double-click-distance", &distance,
               nullptr);
  const auto place = placeOfMouse();
  if (std::abs(place.first - last.first) <= distance && std::abs(place.second - last.second) <= distance)
    waitFor([&] { return g_get_monotonic_time() - time > pause * 1000; });
  std::optional<bool> hits;  // asked once: the first press may change everything
  const bool isOurs = press(times, [&](GdkEvent* event) {
    const bool isPress = event->type >= GDK_BUTTON_PRESS && event->type <= GDK_BUTTON_RELEASE;
    if (isPress && !hits) hits = isThere();
    if (!isPress || *hits) gtk_main_do_event(event);
  });
  last = place, time = g_get_monotonic_time();
  return isOurs && *hits;
}

GtkWidget* takerOfPress(std::pair<int, int> place) {
  const auto deal = [](GdkEvent* event) {
    const bool isOfMouse = (event->type >= GDK_MOTION_NOTIFY && event->type <= GDK_BUTTON_RELEASE) ||
                           event->type == GDK_ENTER_NOTIFY || event->type == GDK_LEAVE_NOTIFY;
    if (!isOfMouse) gtk_main_do_event(event);
  };
  moveMouse(place);
  press(1, deal);
  return taker;
}

void turnButton(bool down) {
  XTestFakeButtonEvent(server(), 1, down, CurrentTime);
  XFlush(server());
}

void dragMouse(int right, int down) {
  constexpr int kSteps = 5;
  turnButton(true);
  for (int i = 0; i < kSteps; ++i) {
    settle();  // the window manager may have to take the window along
    XTestFakeRelativeMotionEvent(server(), right / kSteps, down / kSteps, CurrentTime);
  }
  settle();
  turnButton(false);
  settle();
}

void turnKey(const std::string& key, bool down) {
  XTestFakeKeyEvent(server(), XKeysymToKeycode(server(), gdk_keyval_from_name(key.c_str())), down, CurrentTime);
  XFlush(server());
}

/// One after another: with the first key of all, GNOME's window manager learns the keyboard anew, and misses the next.
void strike(const std::vector<std::string>& keys) {
  for (const auto& key : keys) turnKey(key, true), letPass(std::chrono::milliseconds(50));
  for (const auto& key : keys | std::views::reverse) turnKey(key, false);
  settle();
}

}  // namespace driver
