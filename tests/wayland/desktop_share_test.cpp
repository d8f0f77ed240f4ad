// Each suite runs in the desktop of its name: see `test`.
#include "media/capture/desktop_share.h"
#include "media/capture/screen.h"

#include <gtest/gtest.h>

#include <atomic>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "support/await.h"

using namespace std::chrono_literals;

namespace {

// The tests talk to the desktop's picker through files here: they write their choice to "pick" and
// look for "picked" and "taken".
const std::filesystem::path home = g_get_home_dir();

/// `name` is the end of a command line in this session.
void tell(const char* signal, const std::string& name) {
  // Processes are signalled only if they have the same HOME as this one, which spares those of
  // other sessions. Entries in environ end with a zero byte, hence -z. The shell's own command
  // line ends in "true", so the pattern doesn't match it. That last word also makes the command
  // succeed when no process is found.
  const auto command = "for p in $(pgrep -f '" + name + "$'); do grep -qz \"^HOME=$HOME$\" /proc/$p/environ && kill -" +
                       signal + " $p; done; true";
  EXPECT_EQ(std::system(command.c_str()), 0);
}

void pass(std::chrono::milliseconds time) { letPass(time); }

// The order of the members counts: tap and end write to the fields above them, and share comes
// last so that it is destroyed first, while these still exist. The counters are atomic because
// frames needn't arrive on the thread of the test.
struct Viewer {
  std::atomic<int> frames = 0, width = 0, height = 0, light = 0;  // in the middle
  std::string ended;
  std::shared_ptr<media::VideoTrack> track = media::VideoTrack::create("screen");
  media::Tap tap = track->tap([this](const media::FramePtr& frame) {
    width = frame->width, height = frame->height;
    light = frame->plane[0][frame->height / 2 * frame->stride[0] + frame->width / 2];
    ++frames;
  });
  const std::function<void(const media::DeviceError&)> end = [this](const media::DeviceError& error) {
    ended = error.what();
  };
  std::unique_ptr<media::DesktopShare> share;

  /// As the client shares, and as it switches to another screen.
  bool shows(const std::string& pick) {
    // The temporary stream is closed at the end of this line, so the whole choice is on disk
    // before the picker is asked.
    std::ofstream(home / "pick") << pick;
    auto next = std::make_unique<media::DesktopShare>(track, end);
    // Without a choice the former share stays as it is, since share is replaced only further down.
    if (!await(next->pick())) return false;
    // Destroys the former share before the new one starts, so that they don't both feed the same
    // track.
    share = std::move(next);
    await(share->show());
    return true;
  }
  // Counting starts anew, so pictures from before the call don't help: at least four have to come
  // within five seconds.
  bool goesOn() {
    frames = 0;
    return waitFor([&] { return frames > 3; }, 5s);
  }
};

/// An X11 window with 15 pictures a second.
class Window {
 public:
  Window(const std::string& pattern, int width, int height) {
    // With exec the shell turns into gst-launch itself. Otherwise the destructor would end the
    // shell and could leave the window open.
    const std::string command = "exec gst-launch-1.0 -q videotestsrc is-live=true pattern=" + pattern +
                                " ! video/x-raw,framerate=15/1,width=" + std::to_string(width) +
                                ",height=" + std::to_string(height) + " ! videoconvert ! ximagesink";
    const char* words[] = {"sh", "-c", command.c_str(), nullptr};
    process_ = g_subprocess_newv(words, G_SUBPROCESS_FLAGS_NONE, nullptr);
    // Time for the window to appear, since it can't be picked or seen before that.
    pass(2s);
  }
  ~Window() {
    g_subprocess_force_exit(process_);
    // Waits until the process has really ended, so after the destructor nothing is left to keep
    // the window open.
    g_subprocess_wait(process_, nullptr, nullptr);
    g_object_unref(process_);
  }

 private:
  GSubprocess* process_;
};

// Ends a process of the portal during a share and expects the viewer to be told through its end
// callback. The process isn't started again, so later tests on this desktop can't share.
void endWith(const std::string& process, const std::string& screen) {
  Viewer viewer;
  ASSERT_TRUE(viewer.shows(screen));
  tell("TERM", process);
  EXPECT_TRUE(waitFor([&] { return !viewer.ended.empty(); }, 5s));
}

void measure(const char* desktop, const std::string& screen) {
  const Window window("ball", 1920, 1080);
  Viewer viewer;
  ASSERT_TRUE(viewer.shows(screen));
  // The picker's file carries the time of the choice, and shows() has returned after waiting for
  // show(). Both times come from the file clock, as others can't be subtracted from it.
  const auto since = std::filesystem::file_time_type::clock::now() - last_write_time(home / "picked");
  pass(1s);
  // std::clock counts the processor time of this process alone, without the one that draws the
  // ball. Half a second used within the five would be 10 % of a core. The second before leaves out
  // the work of starting.
  const auto before = std::clock();
  viewer.frames = 0;
  pass(5s);
  const double used = double(std::clock() - before) / CLOCKS_PER_SEC;
  printf("measured with %s: first picture %.0f ms after the pick; ", desktop,
         std::chrono::duration<double, std::milli>(since).count());
  printf("%.1f pictures a second take %.1f %% of a core\n", viewer.frames / 5., used / 5 * 100);
}

TEST(none, ADesktopWithoutAPortalIsAFailure) {
  EXPECT_FALSE(media::isXWayland());
  Viewer viewer;
  // A missing portal has to throw. False is kept for a user who picks nothing.
  EXPECT_THROW(viewer.shows("screen"), media::DeviceError);
}

TEST(gnome, AWindowIsShownAloneUntilItCloses) {
  EXPECT_TRUE(media::isXWayland());
  Viewer viewer;
  {
    // Lives in a block of its own, so that the window closes at its end while the viewer goes on
    // and hears of it.
    const Window window("white", 401, 301);
    ASSERT_TRUE(viewer.shows("window"));
    EXPECT_GT(viewer.width, 400);  // and its frame
    EXPECT_LT(viewer.width, 500);
    EXPECT_GT(viewer.light, 200);
    EXPECT_TRUE(viewer.goesOn());
  }
  EXPECT_TRUE(waitFor([&] { return !viewer.ended.empty(); }, 5s));
}

TEST(gnome, AScreenIsSharedUntilTheUserPicksAnotherOrStopsIt) {
  const Window window("white", 401, 301);
  Viewer viewer;
  ASSERT_TRUE(viewer.shows("screen"));
  EXPECT_EQ(viewer.width, 1920);
  // Picking nothing must not disturb the running share, which the next line makes sure of.
  EXPECT_FALSE(viewer.shows(""));
  EXPECT_TRUE(viewer.goesOn());
  ASSERT_TRUE(viewer.shows("window"));
  EXPECT_LT(viewer.width, 500);
  EXPECT_TRUE(viewer.goesOn());
  // Switching from the screen to a window isn't an end, so nothing may have been reported up to
  // here.
  EXPECT_EQ(viewer.ended, "");

  tell("USR1", "picker.py");
  EXPECT_TRUE(waitFor([&] { return !viewer.ended.empty(); }, 5s));
  // Set to zero after the end was reported: a single picture that still came would be counted.
  viewer.frames = 0;
  pass(500ms);
  EXPECT_EQ(viewer.frames, 0);
}

TEST(gnome, TheDialogueGoesWithWhoAsked) {
  std::ofstream(home / "pick") << "wait";
  // A file left by an earlier test would look like an answer, and the dialogue might be taken away
  // before it was there.
  std::filesystem::remove(home / "picked");
  Viewer viewer;
  viewer.share = std::make_unique<media::DesktopShare>(viewer.track, viewer.end);
  // Starts asking without waiting for the answer, so that the share can be destroyed while the
  // dialogue is open. Whoever awaits the answer then gets Cancelled rather than waiting for ever.
  const auto answer = app::start(viewer.share->pick());
  ASSERT_TRUE(waitFor([] { return exists(home / "picked"); }, 5s));
  viewer.share.reset();
  EXPECT_TRUE(waitFor([] { return exists(home / "taken"); }, 5s));
  EXPECT_THROW(await(answer), app::Cancelled);
}

TEST(sway, AStillScreenKeepsComingAlsoInANewSize) {
  EXPECT_TRUE(media::isXWayland());
  Viewer viewer;
  ASSERT_TRUE(viewer.shows("HEADLESS-1"));
  EXPECT_NEAR(viewer.light, 66, 2);
  // Nothing moves on this screen, yet pictures have to keep coming.
  EXPECT_TRUE(viewer.goesOn());
  // Once: after a second change, sway's part of the portal often sends no picture any more.
  EXPECT_EQ(std::system("swaymsg -q output HEADLESS-1 mode 1001x1080"), 0);
  // The same share has to take up the new width, without a second pick and without reporting an
  // end.
  EXPECT_TRUE(waitFor([&] { return viewer.width == 1001; }, 5s));
  EXPECT_TRUE(viewer.goesOn());
  EXPECT_NEAR(viewer.light, 66, 2);
  EXPECT_EQ(viewer.ended, "");
}

TEST(gnome, Measured) { measure("gnome", "screen"); }
TEST(sway, Measured) { measure("sway", "HEADLESS-1"); }

TEST(gnome, AsTheClientShares) {
  std::string ended;
  // The same steps as above, but through ScreenCapture, which owns its track and keeps it over
  // several picks.
  media::ScreenCapture screen([&](const media::DeviceError& error) { ended = error.what(); });
  std::atomic<int> frames = 0, width = 0;
  const auto tap = screen.track()->tap([&](const media::FramePtr& frame) { ++frames, width = frame->width; });
  const auto share = [&](const char* pick) {
    std::ofstream(home / "pick") << pick;
    return await(screen.startPicked(0));
  };
  EXPECT_FALSE(share(""));
  EXPECT_FALSE(screen.isOn());
  ASSERT_TRUE(share("screen"));
  EXPECT_EQ(width, 1920);
  // Picking nothing leaves things as they were: before the first share the capture stays off, and
  // here it stays on.
  EXPECT_FALSE(share(""));
  EXPECT_TRUE(screen.isOn());
  frames = 0;
  EXPECT_TRUE(waitFor([&] { return frames > 3; }, 5s));
  tell("USR1", "picker.py");
  EXPECT_TRUE(waitFor([&] { return !ended.empty(); }, 5s));
  EXPECT_FALSE(screen.isOn());
}

// The last of each desktop: they leave it without a portal.
TEST(gnome, TheShareEndsWithThePortal) { endWith("xdg-desktop-portal", "screen"); }
// The part of the portal that belongs to sway ends here, while its front goes on. The pattern in
// tell() is bound to the end of the command line, so "xdg-desktop-portal" alone wouldn't match
// this process.
TEST(sway, TheShareEndsWithTheDesktopsPart) { endWith("xdg-desktop-portal-wlr", "HEADLESS-1"); }

}  // namespace
