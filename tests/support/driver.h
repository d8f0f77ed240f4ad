// Drives the app's widgets inside the test process: by id, with real hit testing, no fixed sleeps.
#pragma once

#include "support/await.h"
#include "toolkit/widgets/ui.h"

namespace driver {

inline GtkWidget* find(GtkWidget* from, const std::string& id) {
  struct Search {
    std::string id;
    GtkWidget* found = nullptr;
  } search{id};
  auto visit = +[](GtkWidget* widget, gpointer data) {
    auto* search = static_cast<Search*>(data);
    if (!search->found && gtk_widget_get_mapped(widget)) search->found = find(widget, search->id);
  };
  if (gtk_widget_get_name(from) == id) return from;
  if (GTK_IS_CONTAINER(from)) gtk_container_forall(GTK_CONTAINER(from), visit, &search);
  return search.found;
}

/// Its id, or what a screen reader calls it.
inline std::string nameOf(GtkWidget* widget) {
  const std::string id = gtk_widget_get_name(widget);
  const char* label = atk_object_get_name(gtk_widget_get_accessible(widget));
  return id == G_OBJECT_TYPE_NAME(widget) && label ? label : id;
}

inline void send(GdkEventType type, GdkWindow* window, const std::function<void(GdkEvent*)>& fill) {
  GdkEvent* event = gdk_event_new(type);
  event->any.window = GDK_WINDOW(g_object_ref(window));
  GdkSeat* seat = gdk_display_get_default_seat(gdk_display_get_default());
  const bool key = type == GDK_KEY_PRESS || type == GDK_KEY_RELEASE;
  gdk_event_set_device(event, key ? gdk_seat_get_keyboard(seat) : gdk_seat_get_pointer(seat));
  fill(event);
  gtk_main_do_event(event);
  gdk_event_free(event);
}

/// The window that gets a click at this point of `window`; x and y become its own coordinates. Null: the click falls
/// through.
inline GdkWindow* hit(GdkWindow* window, double& x, double& y) {
  GList* children = gdk_window_get_children(window);  // topmost first
  GdkWindow* found = nullptr;
  for (GList* item = children; item && !found; item = item->next) {
    auto* child = GDK_WINDOW(item->data);
    double cx = 0, cy = 0;
    gdk_window_coords_from_parent(child, x, y, &cx, &cy);
    const auto* shape = static_cast<cairo_region_t*>(g_object_get_data(G_OBJECT(child), "input-shape"));
    const bool inside = gdk_window_is_visible(child) && cx >= 0 && cy >= 0 && cx < gdk_window_get_width(child) &&
                        cy < gdk_window_get_height(child) &&
                        (!shape || cairo_region_contains_point(shape, int(cx), int(cy)));
    if (inside && (found = hit(child, cx, cy))) x = cx, y = cy;
  }
  g_list_free(children);
  return found || gdk_window_get_pass_through(window) ? found : window;
}

inline guint32 now() { return guint32(g_get_monotonic_time() / 1000); }

/// The time of the next press. Presses are so far apart that only doubleClick() makes a double click, however quick a
/// test is.
inline guint32 nextPress() {
  static guint32 last = 0;
  return last = std::max(now(), last + 1000);
}

/// Clicks where the user sees the widget: whatever lies on top gets the click.
inline void clickNow(GtkWidget* widget,
                     std::initializer_list<GdkEventType> events = {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE},
                     guint32 time = nextPress()) {
  GtkWidget* top = gtk_widget_get_toplevel(widget);
  int left = 0, up = 0;
  gtk_widget_translate_coordinates(widget, top, gtk_widget_get_allocated_width(widget) / 2,
                                   gtk_widget_get_allocated_height(widget) / 2, &left, &up);
  double x = left, y = up;
  GdkWindow* window = hit(gtk_widget_get_window(top), x, y);
  while (!(gdk_window_get_events(window) & GDK_BUTTON_PRESS_MASK) && gdk_window_get_parent(window)) {
    gdk_window_coords_to_parent(window, x, y, &x, &y);
    window = gdk_window_get_parent(window);
  }
  g_object_ref(window);  // the click may end it
  send(GDK_ENTER_NOTIFY, window, [&](GdkEvent* e) { e->crossing.x = x, e->crossing.y = y; });
  for (GdkEventType type : events) {
    send(type, window, [&](GdkEvent* e) {
      e->button.x = x, e->button.y = y, e->button.button = 1;
      e->button.x_root = left, e->button.y_root = up;
      // What a click copies can't be from the future.
      e->button.time = type == GDK_BUTTON_RELEASE ? std::min(now(), time) : time;
    });
  }
  send(GDK_LEAVE_NOTIFY, window, [&](GdkEvent* e) { e->crossing.x = x, e->crossing.y = y; });
  g_object_unref(window);
}
/// The same once the next frame has been drawn: what was just shown has no size before.
inline void click(GtkWidget* widget,
                  std::initializer_list<GdkEventType> events = {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE},
                  guint32 time = nextPress()) {
  if (!widget) {
    ADD_FAILURE() << "nothing to click";
    return;
  }
  const std::shared_ptr<GtkWidget> alive(GTK_WIDGET(g_object_ref(widget)), g_object_unref);
  gtk_test_widget_wait_for_draw(gtk_widget_get_toplevel(widget));
  if (gtk_widget_get_mapped(widget)) clickNow(widget, events, time);
}
inline void doubleClick(GtkWidget* widget) {
  const guint32 time = nextPress();
  click(widget, {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  click(widget, {GDK_BUTTON_PRESS, GDK_2BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);
}

/// Drags the pressed mouse over the widget. The points are fractions of its width and height.
inline void drag(GtkWidget* widget, const std::vector<std::pair<double, double>>& points) {
  gtk_test_widget_wait_for_draw(widget);  // what was just shown has no size before the next frame
  GdkWindow* window = gtk_widget_get_window(widget);
  const auto at = [&](GdkEventType type, const std::pair<double, double>& point) {
    send(type, window, [&](GdkEvent* e) {
      double& x = type == GDK_MOTION_NOTIFY ? e->motion.x : e->button.x;
      double& y = type == GDK_MOTION_NOTIFY ? e->motion.y : e->button.y;
      x = point.first * gtk_widget_get_allocated_width(widget);
      y = point.second * gtk_widget_get_allocated_height(widget);
      if (type != GDK_MOTION_NOTIFY) e->button.button = 1;
    });
  };
  at(GDK_BUTTON_PRESS, points.front());
  for (const auto& point : points) at(GDK_MOTION_NOTIFY, point);
  at(GDK_BUTTON_RELEASE, points.back());
}

inline GdkDevice* touchscreen() {
  GdkDisplay* const display = gdk_display_get_default();
  static gpointer device =
      g_object_new(G_OBJECT_TYPE(gdk_seat_get_pointer(gdk_display_get_default_seat(display))), "name", "Touchscreen",
                   "display", display, "input-source", GDK_SOURCE_TOUCHSCREEN, nullptr);
  return GDK_DEVICE(device);
}

/// Moves a finger over the window, or taps where it is.
inline void swipe(GtkWidget* top, std::pair<double, double> from, std::pair<double, double> to, guint32 time) {
  gtk_test_widget_wait_for_draw(top);
  static guintptr finger = 0;
  ++finger;
  auto [x, y] = from;
  GdkWindow* const window = hit(gtk_widget_get_window(top), x, y);
  const auto touch = [&](GdkEventType type, int step) {
    const double right = (to.first - from.first) * step / 4, down = (to.second - from.second) * step / 4;
    send(type, window, [&](GdkEvent* e) {
      gdk_event_set_source_device(e, touchscreen());
      e->touch.sequence = reinterpret_cast<GdkEventSequence*>(finger);
      e->touch.time = time + 10 * step;
      e->touch.x = x + right, e->touch.y = y + down;
      e->touch.x_root = from.first + right, e->touch.y_root = from.second + down;
      e->touch.emulating_pointer = TRUE;
    });
  };
  touch(GDK_TOUCH_BEGIN, 0);
  for (int step = 1; from != to && step <= 4; ++step) touch(GDK_TOUCH_UPDATE, step);
  touch(GDK_TOUCH_END, 4);
}

/// Presses a key. Without a time, it never counts as pressed quickly after another one.
inline void press(GtkWidget* window, guint keyval, guint32 time = 0) {
  GdkKeymapKey* keys = nullptr;
  int count = 0;
  gdk_keymap_get_entries_for_keyval(gdk_keymap_get_for_display(gdk_display_get_default()), keyval, &keys, &count);
  for (GdkEventType type : {GDK_KEY_PRESS, GDK_KEY_RELEASE}) {
    send(type, gtk_widget_get_window(window), [&](GdkEvent* e) {
      e->key.keyval = keyval, e->key.time = time;
      e->key.hardware_keycode = count ? keys[0].keycode : 0;
    });
  }
  g_free(keys);
}

/// The widget as the user sees it, to compare with a reference or to keep with a failed test.
inline cairo_surface_t* pictureNow(GtkWidget* widget) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, gtk_widget_get_allocated_width(widget),
                                                        gtk_widget_get_allocated_height(widget));
  cairo_t* cr = cairo_create(surface);
  gtk_widget_draw(widget, cr);
  cairo_destroy(cr);
  cairo_surface_flush(surface);
  return surface;
}
/// The same once the next frame has been drawn. For a widget that goes before that, it would wait for ever.
inline cairo_surface_t* picture(GtkWidget* widget) {
  gtk_test_widget_wait_for_draw(widget);
  return pictureNow(widget);
}

/// Without a window manager nobody gives a window the keyboard.
inline void giveFocus(GtkWidget* window, bool in) {
  send(GDK_FOCUS_CHANGE, gtk_widget_get_window(window), [in](GdkEvent* event) { event->focus_change.in = in; });
}

/// A window with a page, in the application's own frame.
inline GtkWidget* open(ui::El page, ui::Size size = {1280, 720}) {
  GtkWidget* window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_default_size(GTK_WINDOW(window), size.width, size.height);
  auto* layers = new ui::Layers;
  gtk_container_add(GTK_CONTAINER(window), layers->root());
  layers->setPage(page);
  gtk_widget_show_all(window);
  waitFor([&] { return gtk_widget_get_mapped(window); });
  giveFocus(window, true);
  return window;
}

/// Waits until nothing has happened for a while (layouts, loaded pictures, opened dialogs); with something on screen
/// that never rests, for half a second.
inline void settle() {
  const gint64 end = g_get_monotonic_time() + G_USEC_PER_SEC / 2;
  for (int quiet = 0; quiet < 20 && g_get_monotonic_time() < end; ++quiet) {
    while (gtk_events_pending() && g_get_monotonic_time() < end) gtk_main_iteration(), quiet = 0;
    gdk_display_sync(gdk_display_get_default());  // a busy X server may still have something to tell
    g_usleep(2000);
  }
}

class UiTest : public testing::Test {
 protected:
  UiTest() { ui::windowSize()->set({1280, 720}); }  // pages are built for the window that was there last
  static void SetUpTestSuite() { gtk_init(nullptr, nullptr); }
  void TearDown() override {
    if (window) gtk_widget_destroy(window);
  }
  /// Replaces what was shown before.
  void show(ui::El page, ui::Size size = {1280, 720}) {
    if (window) gtk_widget_destroy(window);
    window = open(page, size);
    g_signal_connect(window, "destroy", G_CALLBACK(gtk_widget_destroyed), &window);  // a test may have done with it
  }
  /// Changes the size as a window manager does, whatever the window asks for.
  void resize(ui::Size size) {
    gdk_window_resize(gtk_widget_get_window(window), size.width, size.height);
    ASSERT_TRUE(waitFor([&] { return ui::windowSize()->state() == size; }));
    settle();
  }
  GtkWidget* find(const char* id) { return driver::find(window, id); }
  bool sees(const char* id) {
    return waitFor([&] { return find(id) != nullptr; });
  }
  bool gone(const char* id) {
    return waitFor([&] { return find(id) == nullptr; });
  }
  void type(const char* id, const char* text) { gtk_entry_set_text(GTK_ENTRY(find(id)), text); }
  GtkWidget* window = nullptr;
};

}  // namespace driver
