// A video that all watch together. build/pictures/ keeps what they saw.
#include <fstream>

#include "support/person.h"

namespace {

using namespace std::chrono_literals;

// `ben` is whoever the test signs in with him: as "ben" he is the host, as "anna" he first has to
// be made a co-host before he can start a video. Members are destroyed in reverse order, so he
// goes first, then the server, and the folder with the films last.
class SharedVideo : public testing::Test {
 protected:
  static void join(Person& person, const char* name) {
    person.signIn(name);
    person.join("stand-up");
  }
  /// In ms; -1 while it doesn't play.
  static int position(Person& person) { return int(*person.ask({"video"}).as<std::int64_t>()); }
  // Position 0 counts as playing, since only a negative one means that it doesn't. A caller who
  // expects false waits for the whole of `within`, so it has to outlast whatever might still start
  // the video.
  static bool plays(Person& person, std::chrono::seconds within = 60s) {
    return waitFor([&] { return position(person) >= 0; }, within);
  }
  // True for a paused video and equally for one that hasn't begun, so tests first make sure that
  // it was playing.
  static bool stands(Person& person) {
    return waitFor([&] { return position(person) < 0; }, 15s);
  }
  /// Both play, and are close.
  static bool areTogether(Person& one, Person& other) {
    return waitFor(
        [&] {
          // Two stopped players both give -1 and would be 0 ms apart, hence the check that neither
          // is negative. 10000 and 11400 are together, 10000 and 11500 aren't. The two are asked
          // one after the other, so the time between the questions is part of the difference.
          const int here = position(one), there = position(other);
          return here >= 0 && there >= 0 && std::abs(here - there) < 1500;
        },
        60s);
  }

  /// With a hum. Red, and blue from then on if `blueFrom` names a second.
  std::string film(const char* name, int blueFrom = 60, const std::string& sound = "") {
    const std::string file = folder / name;
    // A blue box covers the red from second `blueFrom` on. With 60, the length of the film, that
    // moment never comes and it stays red. The backslash keeps ffmpeg from reading the comma as
    // the start of another filter. The path stands in single quotes for the shell, so a name may
    // hold double quotes and line breaks, but no single quote.
    const std::string make =
        "ffmpeg -v error -f lavfi -i 'color=red:s=320x180,drawbox=color=blue:t=fill:enable=gte(t\\," +
        std::to_string(blueFrom) + ")' -f lavfi -i sine=440 -t 60 " + sound + " '";
    if (std::system((make + file + "'").c_str())) throw std::runtime_error("there is no film");
    return file;
  }
  /// A film with such a sound is too large to be fetched at once: not even the system holds more than 12 s of it.
  static constexpr auto kLarge = "-c:a pcm_s16le -ar 192000 -ac 8";
  // Returns as soon as the file is chosen. The upload comes after that, so callers wait for the
  // title, the picture or an error themselves.
  static void playFile(Person& host, const std::string& file) {
    host.press("more");
    host.press("Play Video");
    host.press("video-file");
    host.choose(file);
  }

  const TempFolder folder;
  PracticeServer server;
  Person ben{server};  // the host
};

TEST_F(SharedVideo, IsInTheSamePlaceForEverybody) {
  Person anna(server);
  join(ben, "ben");
  server.act("video", {{"video", "film"}, {"title", "How we got here"}});
  ben.sees("How we got here");
  ASSERT_TRUE(plays(ben));
  join(anna, "anna");  // late
  anna.sees("The host controls playback");
  EXPECT_TRUE(areTogether(anna, ben));
  anna.keep("in-meeting-11-video");
  ben.keep("in-meeting-11-video-of-its-controller");

  ben.press("video-toggle");
  EXPECT_TRUE(stands(anna));
  ben.press("video-toggle");
  EXPECT_TRUE(areTogether(anna, ben));

  // Without news, Anna's goes on; with the next ones, she is back with the others.
  server.act("realtime/drop", {{"user", "anna"}, {"seconds", 10}});
  ben.press("video-toggle");
  EXPECT_TRUE(stands(ben));
  letPass(4s);
  EXPECT_GE(position(anna), 0);
  ben.press("video-toggle");
  EXPECT_TRUE(plays(ben));
  // Ben stood for at least 4 s while Anna went on, so she is well ahead once he resumes. The gap
  // has to exceed the 1500 ms that `areTogether` allows. Otherwise the next line could pass
  // without her having been brought back.
  EXPECT_GT(position(anna) - position(ben), 1500);
  EXPECT_TRUE(areTogether(anna, ben));

  ben.press("video-stop");
  anna.seesNoMore("How we got here");
}

// Runs its tests once for each window manager listed below, as full screen and the small window
// depend on the desktop.
class SharedVideoOnAnyDesktop : public SharedVideo, public testing::WithParamInterface<WindowManager> {};
INSTANTIATE_TEST_SUITE_P(, SharedVideoOnAnyDesktop, testing::Values(WindowManager::openbox, WindowManager::gnome),
                         testing::PrintToStringParamName());

TEST_P(SharedVideoOnAnyDesktop, PlaysOnInEveryFormOfTheWindow) {
  Person anna(server, {.manager = GetParam()});
  join(anna, "anna");
  server.act("video", {{"video", "film0000001"}, {"title", "How we got here"}});
  ASSERT_TRUE(plays(anna));
  // A double press on the picture changes to full screen, so two quick presses on a button that
  // lies over it must not do the same.
  anna.pressTwice("video-mute");  // which doesn't mean the picture
  anna.press("video-mute");
  const std::string window = anna.window();
  anna.press("fullscreen");
  anna.windowBecomes("1920x1200 fullscreen");
  anna.seesNoMore("leave");
  letPass(4s);
  anna.keep("in-meeting-10-video-fullscreen");
  const int before = position(anna);
  anna.workWithSlides();
  anna.sees("mini-handle");
  letPass(4s);
  anna.press("full-window");
  anna.windowBecomes("1920x1200 fullscreen");
  // At least 4 s have passed since `before` was read, and 3 s of them must show in the position. A
  // player that paused or began again in the small window would fall short.
  EXPECT_GT(position(anna), before + 3000);
  anna.ask({"key", "Escape"});
  anna.windowBecomes(window);
  anna.press("chat");
  anna.sees("chat-field");
  anna.press("fullscreen");
  anna.windowBecomes("1920x1200 fullscreen");
  // The video ends while it fills the screen. The window has to return to its earlier form by
  // itself, and the keyboard to the field she opened before.
  server.act("video", {{"video", "none"}});
  anna.windowBecomes(window);
  anna.sees("leave");
  EXPECT_EQ(anna.ask({"focus"}), app::Value("chat-field")) << "she goes on writing";
}

// Each way to another place takes longer than he may be behind the others.
TEST_F(SharedVideo, PlaysOverASlowLine) {
  join(ben, "anna");
  server.act("files/delay", {{"seconds", 2}});
  server.act("video", {{"video", "film"}, {"seconds", 60}});
  EXPECT_TRUE(waitFor(
      [&] {
        // Two looks 600 ms apart tell steady playing from the rest: 61000 and then 61600 is a step
        // of 600 and passes. A stalled picture gives about 0, a jump more than 1500, and a stop in
        // between a negative step.
        const int before = position(ben);
        letPass(600ms);
        const int step = position(ben) - before;
        return before > 60'000 && step > 200 && step < 1500;
      },
      30s));
}

TEST_F(SharedVideo, DoesNotWaitForAPlaceThatItsControllerHasLeft) {
  join(ben, "anna");
  server.act("member/co-host", {{"user", "anna"}});
  ben.sees("You are now a co-host");
  playFile(ben, film("film.mov", 60, kLarge));
  ben.sees("film.mov");
  ASSERT_TRUE(plays(ben)) << "it is uploaded first";
  server.act("video", {{"seconds", 0}});  // from now on, somebody else steers
  ben.sees("The host controls playback");
  ASSERT_TRUE(plays(ben));
  server.act("files/delay", {{"seconds", 20}});
  server.act("video", {{"seconds", 50}});
  // The new place counts as reached within 5 s although files are now held back for 20 s. The next
  // order therefore comes while the data for second 50 is still on its way.
  ASSERT_TRUE(waitFor([&] { return position(ben) >= 50'000; }, 5s));
  server.act("video", {{"seconds", 5}});
  // 5 s is far less than the 20 s delay, so the player can't pass by waiting for second 50 to load
  // first.
  EXPECT_TRUE(waitFor([&] { return position(ben) < 20'000; }, 5s));
}

TEST_F(SharedVideo, GoesOnForAllAfterALostConnection) {
  Person anna(server);
  join(ben, "ben");
  join(anna, "anna");
  playFile(ben, film("film.mov", 60, kLarge));
  // The sound makes it so large: 192000 samples × 8 channels × 2 bytes are 3072000 bytes a second,
  // and 60 seconds of that are about 184 MB.
  anna.sees("film.mov", 180s);  // all 184 MB are uploaded first
  ASSERT_TRUE(areTogether(anna, ben));
  ben.workWithSlides();  // for whom it plays on unseen
  ben.sees("mini-handle");
  const int before = position(anna);
  server.act("off", {{"seconds", 12}});
  ASSERT_TRUE(stands(anna));
  ASSERT_TRUE(plays(anna));
  // The server is away for 12 s. Had she gone on from where she stopped, she would be only little
  // past `before`; 10 s more means that the time without a connection was counted.
  EXPECT_GT(position(anna), before + 10'000) << "she is where it would be";
  ben.press("full-window");
  EXPECT_TRUE(areTogether(anna, ben));
  ben.press("video-toggle");
  EXPECT_TRUE(stands(anna));
}

TEST_F(SharedVideo, IsChosenByItsLink) {
  join(ben, "ben");
  // `typed` lives on between the calls and holds the length of the last link, so the next call
  // deletes exactly that much. After "holiday" that is 7 times BackSpace; the first call deletes
  // nothing.
  auto open = [&, typed = std::size_t()](std::string link) mutable {
    ben.press("video-link");
    for (; typed > 0; --typed) ben.ask({"key", "BackSpace"});
    ben.type(link);
    typed = link.size();
    ben.press("video-start");
  };
  ben.press("more");
  ben.press("Play Video");
  open("holiday");
  ben.sees("Enter a valid YouTube link or video ID");
  ben.keep("in-meeting-12-wrong-link");
  open("blocked0001");
  ben.sees(
      "The owner doesn't allow this video to play inside other apps. Pick another video, or share your screen "
      "instead.");
  server.act("realtime/drop", {{"user", "ben"}, {"seconds", 5}});
  open("https://youtu.be/film0000001");
  ben.sees("You are offline");
  // Presses until the video is there, because the connection takes a while to return. Nothing is
  // typed again, so this succeeds only if the field kept the link.
  EXPECT_TRUE(waitFor([&] {  // the link is still there
    ben.ask({"press", "video-start"});
    return ben.ask({"sees", "Watching a video together"}) == app::Value(true);
  }));
  EXPECT_TRUE(plays(ben));
  letPass(2s);
  ben.keep("in-meeting-12-web-video");
}

TEST_F(SharedVideo, IsAFileOfTheHosts) {
  Person anna(server);
  join(ben, "ben");
  join(anna, "anna");
  std::ofstream(folder / "notes.mp4") << "No film.";
  playFile(ben, folder / "notes.mp4");
  ben.sees("This video can't be played on this device.");
  ben.keep("in-meeting-13-no-film");
  ben.press("video-file");
  // The double quotes and the line break have to survive the file dialog and the upload. In the
  // title, the line break becomes a space.
  ben.choose(film("Our \"trip\"\nto Rome.mp4"));
  anna.sees("Our \"trip\" to Rome.mp4");
  anna.seesColour("shared-video", 0xff0000);
  anna.hears("shared-video");
  EXPECT_TRUE(areTogether(anna, ben));
  ben.press("video-stop");
  anna.seesNoMore("shared-video");
}

TEST_F(SharedVideo, IsSeenWhereItIsByThoseWhoComeLate) {
  join(ben, "anna");
  server.act("member/co-host", {{"user", "anna"}});
  ben.sees("You are now a co-host");
  playFile(ben, film("film.mp4", 20));
  ASSERT_TRUE(plays(ben));
  // The film is red up to second 20 and blue after it. Paused at 40, it must show blue to somebody
  // who joins now; red would be its beginning.
  server.act("video", {{"state", "paused"}, {"seconds", 40}});
  ben.press("leave");
  server.act("files/delay", {{"seconds", 3}});
  letPass(3s);  // sooner, the same link counts as opened twice
  ben.join("stand-up");
  std::string first;  // that is neither black nor grey
  EXPECT_TRUE(waitFor([&] {
    first = *ben.ask({"colour of", "shared-video"}).as<std::string>();
    // True when exactly one of the two holds. Blue, "#0000ff", only starts that way, and red,
    // "#ff0000", only ends that way. Black fits both and grey neither, so the wait goes on until
    // the first real colour, which is kept for the check below.
    return first.starts_with("#0000") != first.ends_with("0000");
  }));
  EXPECT_TRUE(first.starts_with("#0000")) << first;
}

TEST_F(SharedVideo, IsNotUploadedForNothing) {
  const std::string file = film("film.mp4");
  join(ben, "anna");
  server.act("member/co-host", {{"user", "anna"}});
  ben.sees("You are now a co-host");
  server.act("rest/fail",
             {{"call", "POST /meetings/{m}/shared-media/upload"}, {"status", 413}, {"message", "Too large."}});
  playFile(ben, file);
  ben.sees("Too large.");
  ben.press("upload-end");

  // The server's silence keeps the upload unfinished for 5 s, and waiting for its text makes sure
  // that it has begun. What follows each call then always interrupts a running upload.
  const auto begin = [&] {
    server.act("rest/silence", {{"seconds", 5}});
    playFile(ben, file);
    ben.sees("Uploading video…");
  };
  begin();
  ben.keep("in-meeting-13-upload");
  ben.press("upload-end");
  ben.seesNoMore("upload-bar");
  // 8 s is longer than the silence of 5 s. An upload that had secretly gone on would have time to
  // end and start the video.
  EXPECT_FALSE(plays(ben, 8s));

  begin();
  server.act("video", {{"video", "film"}});
  ben.sees("Another video was started, so yours wasn't uploaded.");
  ben.press("upload-end");
  // Takes the other video away again, so that the last check, that nothing plays, is about the
  // upload alone.
  server.act("video", {{"video", "none"}});

  begin();
  server.act("member/co-host", {{"user", "anna"}, {"on", false}});
  ben.seesNoMore("upload-bar");
  EXPECT_FALSE(plays(ben, 8s));
}

TEST_F(SharedVideo, OpensInTheBrowserWhenItDoesNotPlayHere) {
  join(ben, "ben");
  Person anna(server);
  join(anna, "anna");
  // Ben's own player fails: that takes nobody back to the start.
  server.act("video", {{"video", "viewers0001"}, {"seconds", 60}});
  ben.sees("This video isn't available.");
  ASSERT_TRUE(plays(anna));
  letPass(6s);
  // Begun at 60 s and watched for 6 s more, she should be near 66000; 2 s are left for a slow
  // start. Had Ben's failure sent everybody back, she would be near 6000.
  EXPECT_GT(position(anna), 64'000);

  // 3725 s are 3600 + 120 + 5, that is 1 hour, 2 minutes and 5 seconds, shown as 1:02:05. Paused,
  // the time stays the same while the card is looked at and pressed.
  server.act("video", {{"video", "blocked0001"}, {"seconds", 3725}, {"state", "paused"}});
  anna.sees("The owner doesn't allow this video to play inside other apps.");
  anna.sees("The host is at 1:02:05");
  anna.keep("in-meeting-12-blocked");
  anna.seesNoMore("video-mute");  // in a small window it would lie on the card's button
  const std::string window = anna.window();
  anna.pressTwice("The host is at 1:02:05");
  anna.windowBecomes("1920x1200 fullscreen");
  anna.pressTwice("The host is at 1:02:05");
  anna.windowBecomes(window);
  server.act("video", {{"video", "silent00001"}, {"state", "playing"}});
  // The card of the blocked video has to go first, so that the next message is known to come from
  // the new one.
  anna.seesNoMore("open-in-browser");
  anna.sees("The video didn't start playing on this device.", 60s);
  anna.keep("in-meeting-12-silent");
}

TEST_F(SharedVideo, WaitsForItsHostWhileItIsPaused) {
  join(ben, "anna");
  server.act("video", {{"video", "slow0000001"}, {"seconds", 5}});
  ben.sees("The host controls playback");
  server.act("video", {{"state", "paused"}, {"seconds", 100}});
  letPass(23s);  // longer than a player may take to begin
  server.act("video", {{"state", "playing"}});
  ASSERT_TRUE(plays(ben));
  // More than 100 s means that the place set during the pause was used, and not second 5, with
  // which the video was started.
  EXPECT_TRUE(waitFor([&] { return position(ben) > 100'000; }, 15s));
  server.act("video", {{"state", "paused"}});
  EXPECT_TRUE(stands(ben));
}

TEST_F(SharedVideo, IsPausedForAllByAControllerWhosePlayerStillLoads) {
  Person anna(server);
  join(ben, "ben");
  join(anna, "anna");
  server.act("video", {{"video", "stalled0001"}});
  ASSERT_TRUE(plays(anna));
  bool isPaused = false;
  // Up to five presses, with 3 s after each for the pause to reach Anna. The loop ends at the
  // first success, since another press would let the video play on.
  for (int presses = 0; presses < 5 && !isPaused; ++presses) {  // his page may not be there yet
    ben.press("shared-video");
    isPaused = waitFor([&] { return position(anna) < 0; }, 3s);
  }
  EXPECT_TRUE(isPaused);
}

TEST_F(SharedVideo, BeginsAnewWithTheSameLink) {
  Person anna(server);
  join(ben, "ben");
  join(anna, "anna");
  server.act("video", {{"video", "film0000001"}, {"seconds", 150}});
  ASSERT_TRUE(areTogether(anna, ben));
  ben.press("more");
  ben.press("Play Video");
  ben.fill("video-link", "film0000001\n");
  // The old showing is past 150 s, so anything below 100 s belongs to a new one. More than 6 s
  // shows that it also goes on from its beginning.
  EXPECT_TRUE(waitFor([&] { return position(ben) > 6'000 && position(ben) < 100'000; }, 30s));
  EXPECT_TRUE(areTogether(anna, ben));
}

TEST_F(SharedVideo, LetsItsControllerLeaveTheFullScreen) {
  join(ben, "ben");
  server.act("video", {{"video", "film0000001"}, {"title", "How we got here"}});
  ASSERT_TRUE(plays(ben));
  const std::string window = ben.window();
  ben.pressTwice("shared-video");
  ben.windowBecomes("1920x1200 fullscreen");
  letPass(4s);  // the controls of a shared screen are gone by now
  ben.sees("How we got here");
  ben.press("Exit fullscreen");
  ben.windowBecomes(window);
  EXPECT_TRUE(plays(ben));
}

TEST_F(SharedVideo, CanBeStoppedByAnyHostOnceItsControllerHasLeft) {
  join(ben, "anna");
  server.act("video", {{"video", "film"}});
  ben.sees("The host controls playback");
  // The server started this video, so she has no button to stop it. Becoming a co-host has to
  // bring it while the video is already running.
  ben.seesNoMore("video-stop");
  server.act("member/co-host", {{"user", "anna"}});
  ben.press("video-stop");
  ben.seesNoMore("The host controls playback");
}

}  // namespace
