#include "media/capture/screen.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xcomposite.h>
#include <X11/extensions/Xrandr.h>
#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "media/capture/desktop_share.h"
#include "media/capture/pictures.h"
#include "media/capture/window_source.h"

namespace media {
namespace {

Display* display() {
  static Display* const connection = XOpenDisplay(nullptr);
  return connection;
}

template <class T>
std::vector<T> property(Display* display, Window window, const char* name, Atom type) {
  Atom actual;
  int format;
  unsigned long count = 0, rest;
  unsigned char* data = nullptr;
  XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, 4096, False, type, &actual, &format, &count,
                     &rest, &data);
  const auto* values = reinterpret_cast<const T*>(data);
  std::vector<T> found(values, values + (data && actual == type ? count : 0));
  if (data) XFree(data);
  return found;
}

/// The end of the latest share. For each picture, ximagesrc keeps everybody else from the X server. Meanwhile it may
/// wait for another thread of this program that is just connecting to the server. Then both would wait for ever, and
/// the whole desktop with them. So nothing connects while something is shown.
struct LatestEnd : Pipeline::Ended {
  using Pipeline::Ended::operator=;
  /// When the program ends, Xlib goes, and a thread that still uses it would crash.
  ~LatestEnd() {
    if (valid()) wait_for(std::chrono::seconds(1));
  }
} latestEnd;

// The window manager knows which windows a person would call a window.
std::vector<Window> windows(Display* display) {
  return property<Window>(display, DefaultRootWindow(display), "_NET_CLIENT_LIST", XA_WINDOW);
}

std::vector<Surface> monitors(Display* display) {
  std::vector<Surface> found;
  const Window root = DefaultRootWindow(display);
  int count = 0;
  XRRMonitorInfo* monitors = XRRGetMonitors(display, root, True, &count);
  for (int i = 0; i < count; ++i) {
    const auto& monitor = monitors[i];
    char* name = XGetAtomName(display, monitor.name);
    found.push_back({root, true, name ? name : "", monitor.x, monitor.y, monitor.width, monitor.height});
    XFree(name);
  }
  if (monitors) XRRFreeMonitors(monitors);
  return found;
}

/// Whether the picture that was just taken is one of what was chosen. A program may hide its window for good. If a
/// screen has gone, ximagesrc says nothing and takes the whole desktop, or what lies in that place now.
bool isPictureOf(const Surface& chosen, GstElement* source) {
  // Of the threads that take pictures, one after another. No other thread may connect now; see latestEnd.
  static Display* const connection = XOpenDisplay(nullptr);
  if (!connection) return false;
  if (!chosen.isScreen) return std::ranges::count(windows(connection), chosen.window);
  unsigned right, bottom;  // no longer what they were once ximagesrc has turned to the whole desktop
  g_object_get(source, "endx", &right, "endy", &bottom, nullptr);
  return int(right) == chosen.x + chosen.width - 1 && int(bottom) == chosen.y + chosen.height - 1 &&
         std::ranges::count(monitors(connection), chosen);
}

/// Nobody sees any other picture: the first one ends the capture.
GstPadProbeReturn passChosen(GstPad* pad, GstPadProbeInfo* info, gpointer chosen) {
  if (isPictureOf(*static_cast<const Surface*>(chosen), GST_PAD_PARENT(pad))) return GST_PAD_PROBE_OK;
  gst_buffer_unref(GST_PAD_PROBE_INFO_BUFFER(info));
  GST_PAD_PROBE_INFO_FLOW_RETURN(info) = GST_FLOW_ERROR;
  return GST_PAD_PROBE_HANDLED;
}

}  // namespace

/// In UTF-8, or, from older programs, in the X server's own kind of text.
static std::string titleOf(Window window) {
  const auto title = property<char>(display(), window, "_NET_WM_NAME", XInternAtom(display(), "UTF8_STRING", False));
  if (!title.empty()) return {title.begin(), title.end()};
  XTextProperty old{};
  char** lines = nullptr;
  int count = 0;
  std::string name;
  if (XGetWMName(display(), window, &old) && Xutf8TextPropertyToTextList(display(), &old, &lines, &count) >= 0 && count)
    name = lines[0];
  if (lines) XFreeStringList(lines);
  if (old.value) XFree(old.value);
  return name;
}

std::vector<Surface> surfaces() {
  if (!display()) return {};
  auto found = monitors(display());
  for (const Window window : windows(display())) {
    XWindowAttributes now{};
    XGetWindowAttributes(display(), window, &now);
    found.push_back({.window = window,
                     .name = titleOf(window),
                     .width = std::max(1, now.width),
                     .height = std::max(1, now.height)});
  }
  return found;
}

ScreenCapture::ScreenCapture(std::function<void(const DeviceError&)> ended, std::string trackId)
    : ended_(std::move(ended)), track_(VideoTrack::create(std::move(trackId), gate_)) {}

ScreenCapture::~ScreenCapture() { stop(); }

app::Task<void> ScreenCapture::start(Surface surface) {
  stop();
  GstElement* source;
  if (surface.isScreen) {
    source = parse(fmt::format(
        "ximagesrc use-damage=false show-pointer=true xid={} startx={} starty={} endx={} endy={}", surface.window,
        surface.x, surface.y, surface.x + surface.width - 1, surface.y + surface.height - 1));
  } else {
    // Else whatever lies over the window would be shown as well.
    XCompositeRedirectWindow(display(), surface.window, CompositeRedirectAutomatic);
    XFlush(display());
    window_ = surface.window;
    source = windowSource(surface.window, kFps);
  }
  g_autoptr(GstPad) pictures = gst_element_get_static_pad(source, "src");
  gst_pad_add_probe(pictures, GST_PAD_PROBE_TYPE_BUFFER, passChosen, new Surface(surface),
                    [](gpointer chosen) { delete static_cast<Surface*>(chosen); });
  pipeline_ = takePictures(source, fmt::format("capsfilter caps=video/x-raw,framerate={}/1 ! ", kFps), {}, track_);
  gate_->open();
  starting_.emplace();
  auto started = starting_->future();
  pipeline_->start([this] { std::exchange(starting_, std::nullopt)->complete(); },
                   [this](const DeviceError& error) {
                     const auto waiting = std::exchange(starting_, std::nullopt);
                     stop();
                     if (waiting)
                       waiting->fail(error);
                     else
                       ended_(error);
                   },
                   std::exchange<Pipeline::Ended>(latestEnd, pipeline_->end()));
  co_await started;
}

app::Task<bool> ScreenCapture::startPicked(unsigned long parent) {
  asking_ = std::make_unique<DesktopShare>(track_, [this](const DeviceError& error) {
    stop();
    ended_(error);
  });
  if (!co_await asking_->pick(parent)) {
    asking_.reset();
    co_return false;
  }
  auto next = std::move(asking_);
  stop();
  picked_ = std::move(next);
  gate_->open();
  try {
    co_await picked_->show();
  } catch (const DeviceError&) {
    stop();
    throw;
  }
  co_return true;
}

void ScreenCapture::stop() {
  gate_->close();
  pipeline_.reset();
  asking_.reset();
  picked_.reset();
  if (const auto window = std::exchange(window_, 0))
    XCompositeUnredirectWindow(display(), window, CompositeRedirectAutomatic);
  if (const auto waiting = std::exchange(starting_, std::nullopt)) waiting->complete();
}

}  // namespace media
