#include "ui/widgets/shell/desktop_pip.h"

#include <algorithm>
#include <cmath>
#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif

#include "toolkit/widgets/front.h"
#include "toolkit/widgets/presses.h"

using namespace ui;

namespace app {

constexpr Size kLeastContent{900, 600};
constexpr int kTolerance = 4;  // window managers that count in steps, or scale what they are asked for
constexpr std::chrono::milliseconds kAskAgain(100);
/// On a busy machine, a window manager that obeys may take seconds.
constexpr std::chrono::seconds kPatience(5);
constexpr std::chrono::milliseconds kSecondPress(500);  // at most, after the window has grown

Size miniWindowSize(int tiles) {
  constexpr double kTile = 118.575, kGap = 8, kAround = 20, kTitleBar = 36, kControls = 72;
  const int count = std::clamp(tiles, 1, kMostMiniTiles);
  const double stage = count * kTile + (count - 1) * kGap + kAround;
  return {330, std::max(400, int(std::lround(stage + kTitleBar + kControls)))};
}

/// Wayland lets no program keep itself above the others.
static bool canStayAbove(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  return GDK_IS_X11_DISPLAY(gtk_widget_get_display(GTK_WIDGET(window)));
#else
  return false;
#endif
}

static bool isKde(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkScreen* screen = gtk_window_get_screen(window);
  return GDK_IS_X11_SCREEN(screen) && g_str_equal(gdk_x11_screen_get_window_manager_name(screen), "KWin");
#else
  return false;
#endif
}

static GdkWindowState stateOf(GtkWindow* window) {
  GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(window));
  return surface ? gdk_window_get_state(surface) : GdkWindowState();
}

/// Without what the client itself draws around the content: a title bar, and a shadow.
static Size sizeOf(GtkWindow* window) {
  Size size;
  gtk_window_get_size(window, &size.width, &size.height);
  return size;
}

static bool isAbout(Size size, Size wanted) {
  return std::abs(size.width - wanted.width) <= kTolerance && std::abs(size.height - wanted.height) <= kTolerance;
}

/// With the title bar, whoever draws it, and without a shadow.
static Rect frameOf(GtkWindow* window) {
  GdkRectangle frame;
  gdk_window_get_frame_extents(gtk_widget_get_window(GTK_WIDGET(window)), &frame);
  if (GtkWidget* titleBar = gtk_window_get_titlebar(window)) {
    gtk_window_get_position(window, &frame.x, &frame.y);
    gtk_window_get_size(window, &frame.width, &frame.height);
    frame.height += gtk_widget_get_allocated_height(titleBar);
  }
  return {frame.x, frame.y, frame.width, frame.height};
}

/// What panels leave free of the monitor where most of this lies, or of the nearest one.
static Rect roomFor(const Rect& frame) {
  GdkRectangle room;
  gdk_monitor_get_workarea(gdk_display_get_monitor_at_point(gdk_display_get_default(), frame.x + frame.width / 2,
                                                            frame.y + frame.height / 2),
                           &room);
  return {room.x, room.y, room.width, room.height};
}

/// All of it, be it across two monitors.
static bool isSeen(const Rect& frame) {
  const auto isFree = [](int x, int y) {
    const Rect room = roomFor({x, y});
    return x >= room.x && x < room.right() && y >= room.y && y < room.bottom();
  };
  const int right = frame.right() - 1, bottom = frame.bottom() - 1;
  return isFree(frame.x, frame.y) && isFree(right, frame.y) && isFree(frame.x, bottom) && isFree(right, bottom);
}

static Rect inside(const Rect& room, Rect frame) {
  frame.width = std::min(frame.width, room.width), frame.height = std::min(frame.height, room.height);
  frame.x = std::clamp(frame.x, room.x, room.right() - frame.width);
  frame.y = std::clamp(frame.y, room.y, room.bottom() - frame.height);
  return frame;
}

void DesktopPip::manage(GtkWindow* window) {
  window_ = GTK_WIDGET(window);
  int x = 0, y = 0;  // where it will be shown
  gdk_device_get_position(gdk_seat_get_pointer(gdk_display_get_default_seat(gtk_widget_get_display(window_.get()))),
                          nullptr, &x, &y);
  fitInto(roomFor({x, y}));
  gtk_window_set_default_size(window, fullSize_.width, fullSize_.height);
  on(window, "size-allocate", [this] { keepMinimumSize(); });
  on(window, "notify::is-active", [this] {
    if (giveBack_.running()) comeForward();
    // The second of two quick presses has hit what lay below the mini window.
    if (opened_.running() && !gtk_window_is_active(this->window())) bringToFront(this->window());
  });
  // This comes before the content is laid out, which so never shows in the other form's size.
  onEvent(GTK_WIDGET(window), "configure-event", [this](GdkEvent*) {
    follow(sizeOf(this->window()));
    return false;
  });
}

void DesktopPip::follow(Size size) {
  if (giveBack_.running() && size == fullSize_) giveSizeBack();
  if (form_ == Form::full) {
    // GTK tells of the new size first, and only then whether the window has been maximised.
    calm_.start(std::chrono::milliseconds(200), [this] { rememberSize(); });
    // The window became small after all, when that was no longer wanted.
    if (patience_.running() && isAsSmallAsItCan(size)) giveBack_.start(kAskAgain, [this] { giveSizeBack(); });
  } else if (form_ == Form::shrinking && isAsSmallAsItCan(size)) {
    patience_.stop();
    form_ = Form::mini;
    set(true);
    gtk_window_set_keep_above(window(), TRUE);  // not before: the whole window would cover the program in use
    limitTo(wanted_);
    patience_.start(std::chrono::seconds(1), [] {});
    takeCorner();
  } else if (form_ == Form::growing && !isAsSmallAsItCan(size)) {
    becomeFull();
  }
}

/// On KDE it lies in the upper right, below the title bar of whatever is maximised: a second press on its "close" would
/// close that.
Rect DesktopPip::roomForMini(const Rect& frame) const {
  Rect room = roomFor(frame);
  if (isKde(window())) room.y += kTitleBar, room.height -= kTitleBar;
  return room;
}

/// Where it covers least. GNOME also gives no keyboard to new windows that would touch it, and reckons with them in the
/// upper left. For a moment it is asked for again: the window may still be a little larger, and shifted back for that.
void DesktopPip::takeCorner() {
  if (!window() || form_ != Form::mini || !patience_.running()) return;
  const Rect room = roomForMini(frame_), now = miniFrame();
  // KDE shows its notifications in the lower right corner, above everything else.
  const int x = room.right() - now.width, y = isKde(window()) ? room.y : room.bottom() - now.height;
  if (now.x != x || now.y != y) gtk_window_move(window(), x, y);
  calm_.start(kAskAgain, [this] { takeCorner(); });
}

/// The full window's content may need a little more than the mini window has.
bool DesktopPip::isAsSmallAsItCan(Size size) const {
  GtkRequisition least;
  gtk_widget_get_preferred_size(window_.get(), &least, nullptr);
  return size.width <= std::max(wanted_.width, least.width) + kTolerance &&
         size.height <= std::max(wanted_.height, least.height) + kTolerance;
}

void DesktopPip::rememberSize() {
  if (!window() || form_ != Form::full || giveBack_.running()) return;
  const GdkWindowState state = stateOf(window());
  if (state & GDK_WINDOW_STATE_ICONIFIED) return;
  const Rect frame = frameOf(window()), room = roomFor(frame);
  // GNOME first holds a window's edges, and then gives it its size.
  constexpr int kFromTopToBottom = GDK_WINDOW_STATE_TOP_TILED | GDK_WINDOW_STATE_BOTTOM_TILED;
  if ((state & kFromTopToBottom) == kFromTopToBottom && frame.height < room.height) return;
  if (state & (GDK_WINDOW_STATE_MAXIMIZED | GDK_WINDOW_STATE_FULLSCREEN)) {
    if (room != roomFor(frame_)) fitInto(room);  // it has gone to another monitor
    return;
  }
  if (!gtk_window_get_titlebar(window())) {
    gdk_window_get_origin(gtk_widget_get_window(window_.get()), &border_, &titleBar_);
    border_ -= frame.x, titleBar_ -= frame.y;
  }
  // On a scaled screen KDE rounds, and the window would move and shrink a little with each return.
  const Size size = sizeOf(window());
  if (isAbout(size, fullSize_) && isAbout({frame.x, frame.y}, {frame_.x, frame_.y})) return;
  fullSize_ = size, frame_ = frame;
}

/// What the window comes back to can be seen whole, wherever it hung out before.
void DesktopPip::fitInto(const Rect& room) {
  const Rect fitting = inside(room, frame_);
  fullSize_.width -= frame_.width - fitting.width;
  fullSize_.height -= frame_.height - fitting.height;
  frame_ = fitting;
}

/// A wish to the window manager, not a demand of the widgets: where it gives less, the pages take their
/// narrow form. On a small screen all of the window can be seen.
void DesktopPip::keepMinimumSize() {
  GtkWidget *whole = window_.get(), *content = gtk_bin_get_child(GTK_BIN(whole));
  const Size size{gtk_widget_get_allocated_width(whole), gtk_widget_get_allocated_height(whole)};
  if (form_ == Form::shrinking || form_ == Form::mini) return;
  if (!content || !gtk_widget_get_realized(whole) || size == limited_) return;
  limited_ = size;
  if (giveBack_.running()) return askForFullSize();
  GdkRectangle room;
  gdk_monitor_get_workarea(
      gdk_display_get_monitor_at_window(gtk_widget_get_display(whole), gtk_widget_get_window(whole)), &room);
  const Size frame{size.width - gtk_widget_get_allocated_width(content),
                   size.height - gtk_widget_get_allocated_height(content)};
  // Half of a small screen is less, and comes back as it was.
  GdkGeometry least{
      .min_width = std::min(std::min(kLeastContent.width, fullSize_.width) + frame.width, room.width),
      .min_height = std::min(std::min(kLeastContent.height, fullSize_.height) + frame.height, room.height - kTitleBar)};
  gtk_window_set_geometry_hints(window(), nullptr, &least, GDK_HINT_MIN_SIZE);
}

Rect DesktopPip::miniFrame() const {
  Rect frame{0, 0, wanted_.width, wanted_.height};
  gtk_window_get_position(window(), &frame.x, &frame.y);
  return frame;
}

void DesktopPip::limitTo(Size size) {
  wanted_ = size;
  GdkGeometry exact{
      .min_width = size.width, .min_height = size.height, .max_width = size.width, .max_height = size.height};
  gtk_window_set_geometry_hints(window(), nullptr, &exact, GdkWindowHints(GDK_HINT_MIN_SIZE | GDK_HINT_MAX_SIZE));
  gtk_window_resize(window(), size.width, size.height);
}

void DesktopPip::enterMini(int tiles) {
  if (!window() || refused_ || !canStayAbove(window())) return;
  if (form_ == Form::full) following_ = followUser(window());  // first, or the desktop might go to the window instead
  if (stateOf(window()) & GDK_WINDOW_STATE_ICONIFIED) unminimise(window());  // else it keeps its size
  if (form_ != Form::full) return;
  if (!giveBack_.running()) {  // else it still has to become what it was
    rememberSize();
    wasMaximized_ = stateOf(window()) & GDK_WINDOW_STATE_MAXIMIZED;
  }
  giveBack_.stop();
  isOver_ = false;
  form_ = Form::shrinking;
  gtk_window_unfullscreen(window());
  // KDE keeps a window in its half of the screen, and gives it its former size back as soon as it is dragged.
  if (isKde(window()) && frame_.height >= roomFor(frame_).height) gtk_window_maximize(window());
  gtk_window_unmaximize(window());
  gtk_window_set_decorated(window(), FALSE);
  // It comes back to its content's place: on a scaled screen, KDE tells of a lower title bar than it draws.
  if (border_ || titleBar_) gtk_window_set_gravity(window(), GDK_GRAVITY_STATIC);
  limitTo(miniWindowSize(tiles));
  patience_.start(kPatience, [this] {
    g_message("The window manager gives no mini window");
    refused_ = true;
    exitMini();
  });
}

void DesktopPip::exitMini() {
  if (form_ == Form::full || form_ == Form::growing) return;
  following_ = {};
  if (!window()) return becomeFull();
  const Rect room = roomFor(form_ == Form::mini ? miniFrame() : frame_);  // it may have gone to another monitor
  if (room != roomFor(frame_) || !isSeen(frame_)) fitInto(room);
  form_ = form_ == Form::mini ? Form::growing : Form::full;
  gtk_window_set_keep_above(window(), FALSE);
  if (gtk_window_is_active(window()) && !isOver_) opened_.start(kPatience, [] {});
  comeForward();
  gtk_window_set_decorated(window(), TRUE);
  patience_.start(kPatience, [this] { becomeFull(); });
  giveBack_.start(kAskAgain, [this] { giveSizeBack(); });
  limited_ = {};
  askForFullSize();
}

void DesktopPip::openFull() {
  if (form_ != Form::full) opened_.start(kPatience, [] {});
  exitMini();
  // KDE may forget while the window grows that it was pressed.
  if (window()) bringToFront(window());
}

void DesktopPip::endMini() {
  isOver_ = form_ == Form::shrinking || form_ == Form::mini;
  exitMini();
  makeWay();
}

void DesktopPip::makeWay() {
  if (isOver_ && window() && !gtk_window_is_active(window())) sendToBack(window());
}

/// The full window may lie below others, even if somebody has just turned to it. Whoever opens a link has, but the
/// window manager may say so only after the link's question has ended the mini window.
void DesktopPip::comeForward() {
  if (gtk_window_is_active(window())) gdk_window_raise(gtk_widget_get_window(window_.get()));
}

void DesktopPip::becomeFull() {
  form_ = Form::full;
  if (opened_.running()) opened_.start(kSecondPress, [] {});
  set(false);
}

/// Gives the size back also before the window is maximised, for when that ends. A late answer to a former request may
/// undo it. So it is asked for until it is there; GTK would ask only once.
void DesktopPip::giveSizeBack() {
  if (!window()) return;
  const Size size = sizeOf(window());
  if (size != fullSize_ && patience_.running()) {
    askForFullSize();
    return giveBack_.start(kAskAgain, [this, size] {
      if (window() && sizeOf(window()) == size && isAbout(size, fullSize_)) patience_.stop();  // it won't be any nearer
      giveSizeBack();
    });
  }
  giveBack_.stop();
  gtk_window_move(window(), frame_.x + border_, frame_.y + titleBar_);
  // GTK may just have asked for the least size, which can be a pixel less.
  GdkWindow* surface = gtk_widget_get_window(window_.get());
  if (size == fullSize_) gdk_window_resize(surface, gdk_window_get_width(surface), gdk_window_get_height(surface));
  limited_ = {};
  keepMinimumSize();
  becomeFull();
  if (wasMaximized_) {
    // GNOME maximises no window whose least size fills the screen, and GTK tells it only later of the smaller one.
    gdk_window_set_geometry_hints(gtk_widget_get_window(window_.get()), nullptr, GdkWindowHints(0));
    gtk_window_maximize(window());
  }
  if (isFullscreen_) gtk_window_fullscreen(window());
  makeWay();  // GNOME raises what is maximised
}

void DesktopPip::askForFullSize() {
  GdkWindow* surface = gtk_widget_get_window(window_.get());
  int width = fullSize_.width, height = fullSize_.height;
  if (limited_ != Size{}) {  // else GTK hasn't told the window manager yet of the shadow that it draws
    const Size size = sizeOf(window());
    width += gdk_window_get_width(surface) - size.width, height += gdk_window_get_height(surface) - size.height;
  }
  // At any news from the window manager, GTK may ask for the least size, and so undo what is given back. Cinnamon takes
  // a window for maximised whose least size fills the screen's height.
  GdkGeometry least{.min_width = width, .min_height = height - (frame_.height >= roomFor(frame_).height)};
  gtk_window_set_geometry_hints(window(), nullptr, &least, GDK_HINT_MIN_SIZE);
  gtk_window_move(window(), frame_.x + border_, frame_.y + titleBar_);
  gdk_window_resize(surface, width, height);
}

void DesktopPip::setFullscreen(bool on) {
  if (std::exchange(isFullscreen_, on) == on || !window() || form_ != Form::full || giveBack_.running()) return;
  on ? gtk_window_fullscreen(window()) : gtk_window_unfullscreen(window());
}

/// Its controls, at the lower edge, stay where they are.
void DesktopPip::resizeMini(int tiles) {
  const Size size = miniWindowSize(tiles);
  if (!window() || form_ != Form::mini || size == wanted_) return;
  const Rect now = miniFrame();
  const Rect next = inside(roomForMini(now), {now.x, now.bottom() - size.height, size.width, size.height});
  limitTo(size);
  const auto move = [this, next] {
    if (window() && form_ == Form::mini) gtk_window_move(window(), next.x, next.y);
  };
  move();
  // GNOME moves the larger window first, and keeps all of that on the screen.
  if (!patience_.running()) calm_.start(kAskAgain, move);
}

void DesktopPip::startDrag(GdkEvent* press) {
  if (!window()) return;
  if (form_ == Form::mini) patience_.stop(), calm_.stop();
  dragWindow(window(), press);
}

}  // namespace app
