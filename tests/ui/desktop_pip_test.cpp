#include "ui/widgets/shell/desktop_pip.h"

#include <dlfcn.h>
#include <gdk/gdkx.h>

#include "support/driver.h"
#include "support/known_desktop.h"

/// Whether each half of the screen is a monitor. The X server has only one plug, so GTK never finds a second one.
static bool hasTwoMonitors = false;
static int placeAskedFor = 0;
static bool isOnKde = false;

template <class Function>
static Function* ofGtk(Function*, const char* name) {
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}
GdkMonitor* gdk_display_get_monitor_at_point(GdkDisplay* display, int x, int y) {
  placeAskedFor = x;
  return ofGtk(gdk_display_get_monitor_at_point, __func__)(display, x, y);
}
void gdk_monitor_get_workarea(GdkMonitor* monitor, GdkRectangle* area) {
  ofGtk(gdk_monitor_get_workarea, __func__)(monitor, area);
  if (!hasTwoMonitors) return;
  area->width /= 2;
  if (placeAskedFor >= area->width) area->x = area->width;
}
const char* gdk_x11_screen_get_window_manager_name(GdkScreen* screen) {
  return isOnKde ? "KWin" : ofGtk(gdk_x11_screen_get_window_manager_name, __func__)(screen);
}

namespace {

using namespace std::chrono_literals;

/// It does one thing at a time, when it is told to.
class SlowWindowManager {
 public:
  SlowWindowManager() {
    XSelectInput(display_, DefaultRootWindow(display_), SubstructureRedirectMask);
    XSync(display_, False);
  }
  ~SlowWindowManager() { XCloseDisplay(display_); }

  /// The size that a window has asked for; none if no window asks for anything.
  ui::Size grantNext() {
    XEvent event;
    if (!XCheckTypedEvent(display_, ConfigureRequest, &event)) return {};
    const XConfigureRequestEvent& wish = event.xconfigurerequest;
    hasRaised |= wish.value_mask & CWStackMode && wish.detail == Above;
    hasLowered |= wish.value_mask & CWStackMode && wish.detail == Below;
    XSizeHints hints{};
    long given = 0;
    XGetWMNormalHints(display_, wish.window, &hints, &given);
    const int above = hints.win_gravity == StaticGravity ? 0 : titleBar;
    XWindowChanges changes{
        .x = wish.x, .y = wish.y + above + rounding, .width = wish.width, .height = wish.height + rounding};
    XConfigureWindow(display_, wish.window, wish.value_mask & (CWX | CWY | CWWidth | CWHeight), &changes);
    XFlush(display_);
    return {wish.width, wish.height};
  }
  /// What windows hear whenever they have been moved.
  void tellPlace(Window window, ui::Size size) {
    XEvent event{.xconfigure = {.type = ConfigureNotify, .event = window, .window = window}};
    event.xconfigure.width = size.width, event.xconfigure.height = size.height;
    XSendEvent(display_, window, False, StructureNotifyMask, &event);
    XFlush(display_);
  }
  bool hasRaised = false, hasLowered = false;  // a window above the others, or below them
  int rounding = 0;                            // by which windows become higher than they ask, and lie lower
  int titleBar = 0;                            // as high as it really is

 private:
  Display* display_ = XOpenDisplay(nullptr);
};

class DesktopPipTest : public driver::UiTest {
 protected:
  DesktopPipTest() {
    show(ui::row(0), kBefore);
    pip.manage(GTK_WINDOW(window));
  }
  ui::Size size() const {
    GdkWindow* surface = gtk_widget_get_window(window);
    return {gdk_window_get_width(surface), gdk_window_get_height(surface)};
  }

  static constexpr ui::Size kBefore{1100, 700};
  app::DesktopPip pip;
};

TEST_F(DesktopPipTest, GivesTheSizeBackWhateverTheWindowManagerSaysMeanwhile) {
  SlowWindowManager manager;
  pip.enterMini(1);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), size() == app::miniWindowSize(1); }));

  pip.exitMini();
  // To each of these, GTK answers with a wish of its own.
  for (int i = 0; i < 25; ++i) {
    manager.tellPlace(GDK_WINDOW_XID(gtk_widget_get_window(window)), size());
    letPass(10ms);
  }
  ASSERT_TRUE(waitFor([&] { return manager.grantNext() == kBefore; }));
  do letPass(150ms);
  while (waitFor([&] { return manager.grantNext() != ui::Size{}; }, 300ms));
  EXPECT_EQ(size(), kBefore);
}

TEST_F(DesktopPipTest, BeginsInsideTheRoomThatPanelsLeaveAndComesBackThere) {
  KnownDesktop desktop({"_NET_WORKAREA"});
  desktop.say("_NET_WORKAREA", {0, 0, 1366, 720});
  GtkWidget* first = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_default_size(GTK_WINDOW(first), 1280, 720);
  app::DesktopPip firstPip;
  firstPip.manage(GTK_WINDOW(first));
  gtk_widget_show(first);
  ui::Size begins;
  gtk_window_get_size(GTK_WINDOW(first), &begins.width, &begins.height);
  EXPECT_EQ(begins, (ui::Size{1280, 670})) << "with a title bar above it";
  gtk_widget_destroy(first);

  SlowWindowManager manager;
  pip.enterMini(1);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), pip.state(); }));
  desktop.say("_NET_WORKAREA", {0, 0, 1024, 680});  // the larger monitor is gone
  pip.exitMini();
  EXPECT_TRUE(waitFor([&] { return manager.grantNext(), size() == ui::Size{1024, 680}; }));
}

/// As on a screen that KDE scales by 125 %. It would be painted anew with each request.
TEST_F(DesktopPipTest, TakesTheSizeThatTheWindowManagerHasRounded) {
  SlowWindowManager manager;
  pip.enterMini(1);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), pip.state(); }));
  manager.rounding = 1;
  pip.exitMini();
  const auto asks = [&] { return manager.grantNext() != ui::Size{}; };
  const auto isContent = [&] {
    while (asks());
    return !waitFor(asks, 300ms);
  };
  EXPECT_TRUE(waitFor(isContent, 2s));
  EXPECT_EQ(size(), (ui::Size{kBefore.width, kBefore.height + 1}));
}

/// As on a screen that KDE scales: its word of the title bar's height is wrong there.
TEST_F(DesktopPipTest, ComesBackToItsPlaceEachTimeWhateverTheWindowManagerTellsOfItsTitleBar) {
  SlowWindowManager manager;
  KnownDesktop desktop({"_NET_FRAME_EXTENTS"});
  GdkWindow* surface = gtk_widget_get_window(window);
  const long told[] = {0, 0, 29, 0};
  gdk_property_change(surface, gdk_atom_intern("_NET_FRAME_EXTENTS", FALSE), gdk_atom_intern("CARDINAL", FALSE), 32,
                      GDK_PROP_MODE_REPLACE, reinterpret_cast<const guchar*>(told), 4);
  const auto place = [&] {
    int y = 0;
    gdk_window_get_origin(surface, nullptr, &y);
    return y;
  };
  gdk_window_move(surface, 100, 200);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), place() == 200; }));
  for (int i = 0; i < 3; ++i) {
    manager.titleBar = manager.rounding = 0;
    pip.enterMini(1);
    ASSERT_TRUE(waitFor([&] {
      manager.grantNext();
      manager.tellPlace(GDK_WINDOW_XID(surface), size());
      return pip.state();
    }));
    manager.titleBar = 44, manager.rounding = 1;
    pip.exitMini();
    while (waitFor([&] { return manager.grantNext() != ui::Size{}; }, 300ms));
    EXPECT_EQ(place(), 201);
    EXPECT_EQ(size(), (ui::Size{kBefore.width, kBefore.height + 1}));
  }
}

TEST_F(DesktopPipTest, OpensOnTheMonitorToWhichTheMiniWindowWasMoved) {
  hasTwoMonitors = true;
  const auto isAt = [&](int left) {
    int x = 0;
    gtk_window_get_position(GTK_WINDOW(window), &x, nullptr);
    return x == left;
  };
  pip.enterMini(1);
  EXPECT_TRUE(waitFor([&] { return isAt(960 - 330); })) << "the corner of the first";
  letPass(1100ms);  // until then, it keeps to its corner
  gtk_window_move(GTK_WINDOW(window), 1500, 300);
  EXPECT_TRUE(waitFor([&] { return isAt(1500); }));
  pip.exitMini();
  EXPECT_TRUE(waitFor([&] { return !pip.state() && isAt(960); }));
  hasTwoMonitors = false;
}

/// A second press on its "close" would close what is maximised below it.
TEST_F(DesktopPipTest, LeavesTheTitleBarBelowItFreeOnKdeAlsoWhenSomebodyComes) {
  isOnKde = true;
  constexpr int kTitleBarAt150Percent = 44;
  const auto top = [&] {
    int y = 0;
    gtk_window_get_position(GTK_WINDOW(window), nullptr, &y);
    return y;
  };
  gtk_window_move(GTK_WINDOW(window), 100, 0);
  pip.enterMini(1);
  EXPECT_TRUE(waitFor([&] { return pip.state() && top() >= kTitleBarAt150Percent; }));
  letPass(1100ms);  // until then, it keeps to its corner
  pip.resizeMini(3);
  EXPECT_TRUE(waitFor([&] { return size() == app::miniWindowSize(3); }));
  letPass(300ms);
  EXPECT_GE(top(), kTitleBarAt150Percent);
  isOnKde = false;
}

/// Whoever works with another program would type on unseen.
TEST_F(DesktopPipTest, GoesBelowTheProgramInUseWhenTheMeetingEnds) {
  SlowWindowManager manager;
  pip.enterMini(1);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), pip.state(); }));
  driver::giveFocus(window, false);
  pip.endMini();
  EXPECT_TRUE(waitFor([&] { return manager.grantNext(), manager.hasLowered; }));
}

/// As by a link in another program. Its question would have the keyboard unseen.
TEST_F(DesktopPipTest, ComesToTheFrontAlsoWhenItGetsTheFocusOnlyAfterTheMiniWindowHasEnded) {
  SlowWindowManager manager;
  pip.enterMini(1);
  ASSERT_TRUE(waitFor([&] { return manager.grantNext(), pip.state(); }));
  driver::giveFocus(window, false);
  pip.exitMini();
  driver::giveFocus(window, true);
  EXPECT_TRUE(waitFor([&] { return manager.grantNext(), manager.hasRaised; }));
}

}  // namespace
