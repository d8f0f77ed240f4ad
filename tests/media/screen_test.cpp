#include "media/capture/screen.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <thread>

#include "media/capture/desktop_share.h"
#include "support/await.h"

// Xlib has macros for everything.
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/cursorfont.h>
#include <X11/extensions/Xrandr.h>

using namespace std::chrono_literals;

namespace {

/// Two windows, one over the other, and the list of them that a window manager would keep.
class Windows {
 public:
  Windows() {
    // Xlib ends a program whose captured window closes, unless this is set, as GTK does.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    change(root, "_NET_CLIENT_LIST", XA_WINDOW, 32, both, 2);
    XSync(display, 0);
  }
  ~Windows() { XCloseDisplay(display); }

  void change(Window window, const char* name, Atom type, int bits, const void* data, int size) {
    XChangeProperty(display, window, XInternAtom(display, name, 0), type, bits, PropModeReplace,
                    static_cast<const unsigned char*>(data), size);
  }
  Window open(const char* name, int x, unsigned long colour) {
    const Window made = XCreateSimpleWindow(display, root, x, 50, 400, 300, 0, 0, colour);
    change(made, "_NET_WM_NAME", XInternAtom(display, "UTF8_STRING", 0), 8, name, int(std::strlen(name)));
    XMapWindow(display, made);
    return made;
  }
  /// Makes a part of the screen a monitor, from top to bottom.
  void plugIn(const char* name, int x, int width) {
    XRRMonitorInfo monitor{.name = XInternAtom(display, name, 0), .x = x, .width = width, .height = height};
    XRRSetMonitor(display, root, &monitor);
  }
  void unplug(const char* name) { XRRDeleteMonitor(display, root, XInternAtom(display, name, 0)); }
  /// Cuts off the right part of the screen, or gives it back.
  void resize(int to) {
    XRRScreenResources* all = XRRGetScreenResourcesCurrent(display, root);
    const auto turn = [&](RRMode mode) {
      XRRSetCrtcConfig(display, all, all->crtcs[0], CurrentTime, 0, 0, mode, RR_Rotate_0, all->outputs, mode ? 1 : 0);
    };
    turn(None);
    XRRSetScreenSize(display, root, to, height, 1, 1);
    if (to == width) turn(all->modes[0].id);
    XRRFreeScreenResources(all);
  }

  Display* const display = XOpenDisplay(nullptr);
  const Window root = DefaultRootWindow(display);
  const int width = DisplayWidth(display, 0), height = DisplayHeight(display, 0);
  const Window both[2] = {open("Slides", 50, 0xffffff), open("Private", 250, 0)};
};

TEST(Screen, AWindowIsShownWithoutWhatLiesOverItUntilItCloses) {
  Windows windows;
  const auto surfaces = media::surfaces();
  ASSERT_EQ(surfaces.size(), 3u);
  EXPECT_TRUE(surfaces[0].isScreen);
  EXPECT_EQ(surfaces[1].name, "Slides");
  EXPECT_EQ(surfaces[1].width, 400);
  XDeleteProperty(windows.display, windows.both[1], XInternAtom(windows.display, "_NET_WM_NAME", 0));
  XStoreName(windows.display, windows.both[1], "Caf\xe9");  // as older programs do, in Latin-1
  XSync(windows.display, 0);
  EXPECT_EQ(media::surfaces()[2].name, "Café");

  bool ended = false;
  std::atomic<int> width = 0, light = 0, frames = 0;
  media::ScreenCapture screen([&](const media::DeviceError&) { ended = true; });
  const auto tap = screen.track()->tap([&](const media::FramePtr& frame) {
    if (frame->width != width) std::this_thread::sleep_for(50ms);  // whoever is shown it may take a while
    light = frame->plane[0][100 * frame->stride[0] + 300];
    width = frame->width;
    ++frames;
  });
  await(screen.start(surfaces[0]));
  EXPECT_EQ(width, surfaces[0].width);
  EXPECT_LT(light, 20);  // the private window lies there
  await(screen.start(surfaces[1]));
  EXPECT_EQ(width, 400);
  EXPECT_GT(light, 200);
  const auto keepsItsPace = [&] {
    frames = 0;
    letPass(1s);
    return std::abs(frames - media::ScreenCapture::kFps) <= 2;
  };
  EXPECT_TRUE(waitFor(keepsItsPace)) << frames;

  XResizeWindow(windows.display, windows.both[0], 500, 200);
  XSync(windows.display, 0);
  EXPECT_TRUE(waitFor([&] { return width == 500; }));
  XDestroyWindow(windows.display, windows.both[0]);
  windows.change(windows.root, "_NET_CLIENT_LIST", XA_WINDOW, 32, windows.both + 1, 1);
  XSync(windows.display, 0);
  EXPECT_TRUE(waitFor([&] { return ended; }));
}

// X itself gives no picture of a window that is partly outside.
TEST(Screen, AWindowIsShownWholeAlsoOutsideOfTheScreen) {
  Windows windows;
  const Window slides = windows.both[0];
  XDefineCursor(windows.display, slides, XCreateFontCursor(windows.display, XC_left_ptr));
  media::FramePtr picture;
  media::ScreenCapture screen([&](const media::DeviceError& error) { ADD_FAILURE() << error.what(); });
  const auto tap = screen.track()->tap([&](const media::FramePtr& frame) { std::atomic_store(&picture, frame); });
  const auto isWhole = [&](int width, int height, bool light) {
    const auto now = std::atomic_load(&picture);
    if (!now || now->width != width || now->height != height) return false;
    const auto isRight = [&](int x, int y) { return (now->plane[0][y * now->stride[0] + x] > 128) == light; };
    return isRight(0, 0) && isRight(width - 1, 0) && isRight(0, height - 1) && isRight(width - 1, height - 1);
  };

  const int right = windows.width - 100, low = windows.height - 100;
  XMoveWindow(windows.display, slides, right, low);
  XSync(windows.display, 0);
  await(screen.start(media::surfaces()[1]));
  EXPECT_TRUE(isWhole(400, 300, true));

  const std::tuple<const char*, int, int, int, int> places[] = {{"inside", 50, 50, 400, 300},
                                                                {"moved out", -200, -100, 400, 300},
                                                                {"larger there", -200, -100, 701, 333},
                                                                {"on the other side", right, low, 701, 333},
                                                                {"smaller there", right, low, 203, 151}};
  bool light = true;
  for (const auto& [how, x, y, width, height] : places) {
    light = !light;
    XSetWindowBackground(windows.display, slides, light ? 0xffffff : 0);
    XMoveResizeWindow(windows.display, slides, x, y, width, height);
    XClearWindow(windows.display, slides);
    XSync(windows.display, 0);
    EXPECT_TRUE(waitFor([&] { return isWhole(width, height, light); })) << how;
  }

  XUnmapWindow(windows.display, slides);  // as when it is minimised
  XSync(windows.display, 0);
  letPass(200ms);
  EXPECT_TRUE(isWhole(203, 151, light));
  XSetWindowBackground(windows.display, slides, 0xffffff);
  XMapWindow(windows.display, slides);
  XWarpPointer(windows.display, None, slides, 0, 0, 0, 0, 50, 50);
  XSync(windows.display, 0);
  EXPECT_TRUE(waitFor([&] { return isWhole(203, 151, true); })) << "shown again";
  EXPECT_TRUE(waitFor([&] {  // a black arrow, and what shows beside it
    const auto now = std::atomic_load(&picture);
    return now->plane[0][56 * now->stride[0] + 51] < 128 && now->plane[0][50 * now->stride[0] + 56] > 128;
  })) << "the pointer";
}

// Five times a second would be too seldom: a mail can be read in a single picture.
TEST(Screen, NoPictureShowsAnythingButWhatWasChosen) {
  Windows windows;
  const auto [slides, mail] = windows.both;  // white and black
  const int half = windows.width / 2;        // the laptop's screen lies to the left of the projector
  const auto find = [](const char* name) {
    const auto surfaces = media::surfaces();
    return *std::ranges::find(surfaces, name, &media::Surface::name);
  };
  bool ended = false;
  std::atomic<int> frames, darkest = 255;
  media::ScreenCapture screen([&](const media::DeviceError&) { ended = true; });
  const auto tap = screen.track()->tap([&](const media::FramePtr& frame) {
    if (!frame) return;
    darkest = std::min<int>(darkest, frame->plane[0][100 * frame->stride[0] + 100]);
    ++frames;
  });

  const auto unplug = [&] { windows.unplug("projector"); };
  const auto moveMail = [&] { XMoveWindow(windows.display, mail, half + 50, 50); };
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"gone", [&] { unplug(), moveMail(); }},
      {"on the other side", [&] { unplug(), windows.plugIn("projector", 0, half), moveMail(); }},
      {"smaller", [&] { unplug(), windows.plugIn("projector", half, half / 2), moveMail(); }},
      {"outside of the screen", [&] { windows.resize(half); }}};
  for (const auto& [how, change] : changes) {
    XMoveWindow(windows.display, slides, half + 50, 50);
    XMoveWindow(windows.display, mail, 50, 50);
    windows.plugIn("projector", half, half), windows.plugIn("laptop", 0, half);
    XSync(windows.display, 0);
    ended = false;
    await(screen.start(find("projector")));
    windows.unplug("laptop");
    XSync(windows.display, 0);
    frames = 0;
    EXPECT_TRUE(waitFor([&] { return frames > 3; })) << "the other one went before it was " << how;

    XGrabServer(windows.display);  // all at once
    change();
    XUngrabServer(windows.display);
    XSync(windows.display, 0);
    EXPECT_TRUE(waitFor([&] { return ended; })) << how;
    EXPECT_GT(darkest.exchange(255), 200) << how;
    unplug();
    windows.resize(windows.width);
  }

  const auto closed = find("Slides");
  XDestroyWindow(windows.display, slides);
  XSync(windows.display, 0);
  frames = 0;
  EXPECT_THROW(await(screen.start(closed)), media::DeviceError);
  EXPECT_EQ(frames, 0);
}

TEST(Screen, NothingWaitsWhileTheXServerIsBusy) {
  Windows windows;
  const auto surfaces = media::surfaces();
  media::ScreenCapture screen([](const media::DeviceError&) {});
  XGrabServer(windows.display);  // as a window manager does for a moment: nobody else is let in
  XSync(windows.display, 0);
  alarm(60);  // else a main thread that waits would do so for ever
  auto started = app::start(screen.start(surfaces[0]));
  XUngrabServer(windows.display);
  XFlush(windows.display);
  await(std::move(started));
  alarm(0);
}

// GStreamer keeps everybody else from the X server while it takes a picture, and then must not wait for somebody who is
// being let in. The whole desktop would stand still.
TEST(Screen, AnotherOneIsChosenAgainAndAgain) {
  Windows windows;
  const auto surfaces = media::surfaces();
  media::ScreenCapture screen([](const media::DeviceError&) {});
  for (int i = 0; i < 30; ++i) {
    await(screen.start(surfaces[i % 2]));
    EXPECT_FALSE(media::isXWayland());
  }
}

}  // namespace
