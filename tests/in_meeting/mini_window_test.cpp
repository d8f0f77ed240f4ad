// The meeting in a corner of the screen, as somebody has it who works with another program meanwhile.
// build/pictures/ keeps what they saw.
#include <filesystem>

#include "support/notification_server.h"
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

// One meeting as Anna sees it, with a bus and a desktop that notes its notifications. The tests
// act on the server as other people would, on Anna's client through anna, and compare the window's
// size and state as one text, such as "330x400 above".
class MiniWindow : public testing::Test {
 protected:
  explicit MiniWindow(WindowManager manager = WindowManager::openbox, bool fillsFreed = false)
      : anna{server, {.manager = manager, .bus = bus.address(), .fillsFreed = fillsFreed}} {}
  void say(const std::string& text) {
    server.act("member/say", {{"meeting", "stand-up"}, {"user", "Mira Holm"}, {"text", text}});
  }
  /// What was said before Anna's client listens is no news for it.
  void joinChat() {
    anna.signIn("anna");
    anna.join("stand-up");
    const auto isRead = [&] { return anna.ask({"sees", "Mira Holm: Hello"}) == app::Value(true); };
    // Says Hello again every two seconds until Anna's client shows one, for up to 30 seconds,
    // since a message sent before the client listens would be missed.
    ASSERT_TRUE(waitFor([&] { return say("Hello"), waitFor(isRead, 2s); }, 30s));
  }
  /// Whether the desktop tells Anna what Mira says now.
  testing::AssertionResult isTold(const std::string& text) {
    say(text);
    const auto isIt = [&](const auto& shown) { return shown.second.text == text; };
    if (waitFor([&] { return std::ranges::any_of(desktop.shown, isIt); }, 10s)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no notification: " << text;
  }

  PracticeServer server;
  // Before desktop and anna, which both use the bus: members are built in this order and destroyed
  // in the reverse one.
  const MessageBus bus;
  NotificationServer desktop{bus};
  Person anna;
};

// Runs each of its tests twice, once under openbox and once under GNOME, whose window managers
// place and decorate windows differently.
class MiniWindowOnAnyDesktop : public MiniWindow, public testing::WithParamInterface<WindowManager> {
 protected:
  MiniWindowOnAnyDesktop() : MiniWindow(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(, MiniWindowOnAnyDesktop, testing::Values(WindowManager::openbox, WindowManager::gnome),
                         testing::PrintToStringParamName());

TEST_P(MiniWindowOnAnyDesktop, StaysAboveOtherProgramsAndGivesTheWindowBackAsItWas) {
  anna.signIn("anna");
  anna.join("stand-up");
  anna.ask({"size", "1100", "700"});
  anna.windowBecomes("1100x700");
  const bool isOnGnome = GetParam() == WindowManager::gnome;
  const char* maximized = isOnGnome ? "1920x1150 maximized" : "1920x1179 maximized";
  const auto comesTo = [&](const char* corner) {
    return waitFor([&] { return anna.ask({"place"}) == app::Value(corner); }, 15s);
  };
  anna.ask({"move", "-250", "100"});
  // GNOME lets no program put its window outside of the screen.
  EXPECT_TRUE(comesTo(isOnGnome ? "0,100" : "-250,100"));
  anna.workWithSlides();
  anna.windowBecomes("330x400 above");
  // The lower right corner of a screen of 1920x1200: 1920 - 330 = 1590 and 1200 - 400 = 800.
  EXPECT_TRUE(comesTo("1590,800")) << "where it covers least";
  anna.sees("mini-handle");
  anna.keep("in-meeting-08-mini-window");
  server.act("meeting/people", {{"meeting", "stand-up"}});
  anna.windowBecomes("330x500 above");
  // The window has grown by 100 upwards, so that its lower edge stays at the edge of the screen:
  // 1200 - 500 = 700.
  EXPECT_TRUE(comesTo("1590,700"));
  letPass(1s);  // from now on, somebody may have moved it
  server.act("member/remove", {{"user", "Mira Holm"}});
  anna.windowBecomes("330x400 above");
  EXPECT_TRUE(comesTo("1590,800"));
  server.act("meeting/people", {{"meeting", "stand-up"}, {"count", 3}});
  anna.windowBecomes("330x500 above");
  anna.keep("in-meeting-08-mini-window-of-three");
  anna.press("microphone");
  anna.sees("Mute");
  // The small window is moved away from its corner, yet the full one must return to its own old
  // place, not to where the small one was dragged.
  anna.drag("mini-handle", -1200, -600);
  anna.press("full-window");
  anna.windowBecomes("1100x700");
  EXPECT_TRUE(comesTo("0,100"));

  anna.ask({"maximize"});
  anna.windowBecomes(maximized);
  // From here on, minimising leads to the small window too, and a press that needs the full one
  // must bring it back maximised, as it was.
  anna.ask({"minimize"});
  anna.windowBecomes("330x500 above");
  letPass(500ms);  // a quicker press would leave the keyboard where it is
  anna.press("more");
  anna.windowBecomes(maximized);
  // The size from before maximising must have survived the detour through the small window.
  anna.ask({"unmaximize"});
  anna.windowBecomes("1100x700");

  anna.strike({"Control_L", "Alt_L", "Right"});  // to another workspace
  anna.windowBecomes("330x500 above");
  anna.strike({"Control_L", "Alt_L", "Left"});
  anna.press("full-window");
  anna.windowBecomes("1100x700");

  anna.workWithSlides();
  anna.windowBecomes("330x500 above");
  anna.press("full-window");
  // Back to the slides without a pause, as the second press of a double press would do. That must
  // not make the window small again, which the two seconds give it time for.
  anna.workWithSlides(0ms);  // a second press has hit what lay below
  letPass(2s);
  anna.windowBecomes("1100x700");
}

TEST_P(MiniWindowOnAnyDesktop, TakesTheKeyboardOnlyWhenPressedAndLeavesMessagesToTheDesktop) {
  joinChat();
  anna.minimiseSlides();
  anna.ask({"minimize"});
  anna.windowBecomes("330x400 above");
  // Whether holding the space bar opens her microphone, which it does only if the window has the
  // keyboard. The key is released in either case, so that the next check begins afresh.
  const auto talksWithSpace = [&] {
    anna.holdKey("space", true);
    const bool isOnAir = waitFor([&] { return anna.ask({"sees", "on-air"}) == app::Value(true); }, 2s);
    anna.holdKey("space", false);
    return isOnAir;
  };
  EXPECT_FALSE(talksWithSpace());
  for (const char* where : {"Right", "Left"}) {  // the window goes along to another workspace
    anna.strike({"Control_L", "Alt_L", where});
    EXPECT_FALSE(talksWithSpace()) << where;
  }
  EXPECT_TRUE(isTold("Are you there?"));
  anna.press("microphone");
  anna.sees("Mute");
  // Using the small window doesn't count as reading the chat, so the desktop must go on telling
  // her.
  EXPECT_TRUE(isTold("We can hear you"));
  anna.press("microphone");
  anna.ask({"close"});  // by a key meant for another window, say
  // Closing the small window gives back the full one instead of ending the meeting, and the space
  // bar works again.
  anna.windowBecomes("1280x720");
  EXPECT_TRUE(talksWithSpace());
}

class MiniWindowThatFillsFreed : public MiniWindow {
 protected:
  MiniWindowThatFillsFreed() : MiniWindow(WindowManager::openbox, true) {}
};

// Each round goes from the slides through a new notification to the open chat. The 25 rounds, each
// with a message of its own, repeat the change between small and full window while the list grows.
TEST_F(MiniWindowThatFillsFreed, OpensOneMessageAfterAnotherByItsNotification) {
  joinChat();
  for (int i = 0; i < 10; ++i) say("Hello");  // more than the panel has room for
  for (int i = 1; i <= 25; ++i) {
    anna.workWithSlides();
    anna.sees("mini-handle");
    ASSERT_TRUE(isTold("Question " + std::to_string(i)));
    letPass(300ms);  // it is read first
    desktop.click(desktop.shown.begin()->first);
    anna.seesNoMore("mini-handle");
    anna.sees("chat-field");
  }
}

/// Where the client draws its title bar, and a shadow around the window.
TEST(MiniWindowOnGnome, GivesTheWindowBackAsItWas) {
  PracticeServer server;
  Person anna{server, {.manager = WindowManager::gnome}};
  anna.signIn("anna");
  // The shadow is a little darker while the window has the keyboard.
  const auto redBeside = [&] {
    // Takes the two hex digits of red after the first character of the colour, so the result lies
    // between 0 and 255.
    return std::stoi(anna.ask({"colour beside"}).as<std::string>()->substr(1, 2), nullptr, 16);
  };
  const int red = redBeside();
  anna.join("stand-up");
  EXPECT_NEAR(redBeside(), red, 9) << "the page, which is dark now, has coloured the shadow";
  const auto comesBack = [&](const std::string& size) {
    anna.windowBecomes("330x400 above");
    anna.press("full-window");
    anna.windowBecomes(size);
  };
  anna.strike({"Super_L", "Left"});
  // Half of 1920. The height is left open, since the window manager decides it.
  ASSERT_TRUE(waitFor([&] { return anna.window().starts_with("960x"); }, 15s)) << "should fill half of the screen";
  const std::string half = anna.window();
  anna.workWithSlides();
  // Only the size is compared: the text is cut at the first space, which drops a state such as
  // "maximized".
  comesBack(half.substr(0, half.find(' ')));

  anna.ask({"size", "1280", "720"});
  anna.windowBecomes("1280x720");
  // Twice, since a size that is off by the shadow or the title bar would add up with each round.
  for (int i = 0; i < 2; ++i) {
    anna.workWithSlides();
    comesBack("1280x720");
  }
  letPass(500ms);  // sooner, it passes for the second of two presses
  anna.ask({"minimize"});
  comesBack("1280x720");
}

TEST(MiniWindowOnGnome, GivesTheWindowBackMaximisedOnASmallScreen) {
  PracticeServer server;
  Person anna{server, {.screen = "1024x600", .manager = WindowManager::gnome}};
  anna.signIn("anna");
  // Nobody has maximised the window here; on a screen of 1024x600 it starts that way, and this is
  // the state it must come back to.
  const std::string whole = anna.window();
  EXPECT_TRUE(whole.ends_with("maximized")) << whole;
  anna.join("stand-up");
  for (int i = 0; i < 2; ++i) {
    anna.workWithSlides();
    anna.windowBecomes("330x400 above");
    anna.press("full-window");
    anna.windowBecomes(whole);
  }
}

/// Its window manager keeps what is minimised mapped, as GNOME's does, but the client doesn't draw its title bar there.
TEST(MiniWindowOnCinnamon, ComesWhenTheMeetingIsMinimisedAndGivesHalfOfTheScreenBack) {
  if (std::filesystem::exists("/usr/libexec/mutter-x11-frames"))
    GTEST_SKIP()
        << "This mutter can't stand in for Cinnamon's: another program draws its title bars, and loses windows.";
  PracticeServer server;
  Person anna{server, {.manager = WindowManager::mutter}};
  anna.signIn("anna");
  anna.join("stand-up");
  anna.ask({"minimize"});
  anna.windowBecomes("330x400 above");
  anna.press("full-window");
  anna.windowBecomes("1280x720");

  anna.strike({"Super_L", "Left"});
  anna.windowBecomes("960x1163 maximized");  // from top to bottom
  anna.workWithSlides();
  anna.windowBecomes("330x400 above");
  anna.press("full-window");
  // Less exact than before: any height from 1160 to 1169 will do, with or without a state after
  // it.
  EXPECT_TRUE(waitFor([&] { return anna.window().starts_with("960x116"); }, 15s));
  const auto hasAllButtons = [&] { return anna.ask({"offers to maximize"}) == app::Value(true); };
  EXPECT_TRUE(waitFor(hasAllButtons, 2s)) << "in its title bar";
}

// Watches the window and its content at the same time while the window manager lags behind, so
// that neither the small view in a large window nor the reverse is ever seen.
TEST_F(MiniWindow, HasTheViewOfItsSizeAlsoUnderASlowWindowManager) {
  anna.signIn("anna");
  anna.join("stand-up");
  anna.ask({"size", "1100", "700"});
  anna.windowBecomes("1100x700");
  anna.hasASlowWindowManager();
  const auto becomes = [&](const std::string& form) {
    waitFor(
        [&] {
          const std::string size = anna.window();
          const bool isMini = anna.ask({"sees", "mini-handle"}) == app::Value(true);
          // The size is asked for before and after the view and counts only if it is the same both
          // times; otherwise the window changed in between. std::stoi reads just the width: 330
          // has to show the small view, 1100 must not.
          if (anna.window() == size) EXPECT_EQ(isMini, std::stoi(size) < 600) << size;
          // Also ends the waiting once a check has failed, so that the same failure isn't reported
          // again and again.
          return size == form || testing::Test::HasFailure();
        },
        15s);
    EXPECT_EQ(anna.window(), form);
  };
  anna.workWithSlides();
  becomes("330x400 above");
  anna.press("full-window");
  becomes("1100x700");
  anna.ask({"minimize"});
  becomes("330x400 above");
  anna.press("share");  // what to share is chosen there
  becomes("1100x700");
}

TEST_F(MiniWindow, HasTheMenusOfItsTiles) {
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("chat");
  anna.sees("chat-field");
  anna.workWithSlides();
  anna.sees("mini-handle");
  anna.press("participant-menu");
  anna.sees("Pin");
  anna.keep("in-meeting-08-mini-window-menu");
  anna.press("Pin");
  anna.sees("Unpin");
  // Pinning is done within the small window; only the chat below needs the full one.
  EXPECT_EQ(anna.window(), "330x400 above");
  anna.press("participant-menu");
  anna.press("Chat");  // which takes the whole window
  anna.windowBecomes("1280x720");
  anna.sees("Message Mira Holm privately…");
  anna.seesColour("chat", 0x999999);  // a black line of its icon on white
}

TEST_F(MiniWindow, ComesOnceSomebodyHasLeftAndNotForTheVolumeKey) {
  joinChat();
  anna.holdKey("space", true);
  anna.sees("on-air");
  anna.losesKeyboard(true);
  letPass(500ms);
  // Losing the keyboard for a moment, as a volume key causes it, must not cut her off while she is
  // speaking.
  EXPECT_EQ(anna.ask({"sees", "on-air"}), app::Value(true));
  anna.holdKey("space", false);  // which the client isn't told
  // The release never reached the client, so it has to notice by itself that the key is up, or her
  // microphone would stay open.
  anna.seesNoMore("on-air", 5s);
  // A lost keyboard alone doesn't make the window small; work in another program does, as shown
  // further down.
  EXPECT_EQ(anna.window(), "1280x720");
  EXPECT_TRUE(isTold("Lunch?"));  // she may have locked the screen
  anna.workWithSlides();
  anna.windowBecomes("330x400 above");
  anna.losesKeyboard(false);
}

TEST_F(MiniWindow, TakesFilesForTheChat) {
  anna.signIn("anna");
  anna.join("stand-up");
  anna.workWithSlides();
  anna.windowBecomes("330x400 above");
  EXPECT_EQ(anna.dragPictureTo("microphone"), "Drop files to send\nTo: Everyone");
  anna.sees("Done");
  anna.keep("in-meeting-08-mini-window-sent");
  EXPECT_EQ(server.count("POST /meetings/{m}/chat/attachments"), 1);
  // The word must be gone before the next file, or the check for a missing "Done" would find the
  // old one.
  anna.seesNoMore("Done");
  // Anna's connection to the chat is cut for ten seconds, so the second file can't reach the
  // others at first. "Done" may only appear once it has.
  server.act("realtime/drop", {{"user", "anna"}, {"seconds", 10}});
  anna.dragPictureTo("microphone");
  anna.sees("Sending…");
  letPass(1s);
  EXPECT_EQ(anna.ask({"sees", "Done"}), app::Value(false)) << "nobody has the file yet";
  anna.sees("Done");
  server.act("meeting/chat", {{"meeting", "stand-up"}, {"permission", "NO_ONE"}});
  // The refusal is shown in place of the invitation to drop, and the window stays small.
  EXPECT_EQ(anna.dragPictureTo("mini-handle"), "The host has turned off chat for participants.");
  EXPECT_EQ(anna.window(), "330x400 above");
  anna.press("full-window");
  anna.press("chat");
  anna.sees("chat-photo");
}

TEST_F(MiniWindow, StaysOutOfAScreenThatIsSharedOnlyAfterOneHasTurnedAway) {
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("share");
  anna.sees("Quarterly results");
  // Asked for before the press, so that the share comes about only when she is already at her
  // slides.
  server.act("media/silence", {{"seconds", 4}});
  anna.press("Quarterly results");
  anna.workWithSlides();
  anna.sees("You are presenting your screen");
  letPass(1s);
  // She is presenting now, and the small window would cover part of what the others see.
  EXPECT_EQ(anna.ask({"sees", "mini-handle"}), app::Value(false));
}

TEST_F(MiniWindow, ShowsARecordingAsTheWholeScreenDoesAndKeepsWordOfItsEnd) {
  anna.signIn("anna");
  anna.join("stand-up");
  // What one finds on coming is no news.
  ASSERT_TRUE(waitFor([&] { return server.count("GET /meetings/{m}/local-recording") > 0; }));
  server.act("member/may-record");
  server.act("member/share", {{"user", "Mira Holm"}});
  anna.sees("The host allowed you to record this meeting on your device");
  anna.press("more");
  anna.press("Record on this device");
  anna.sees("recording-badge");
  anna.press("fullscreen");
  anna.seesNoMore("leave");
  anna.sees("recording-badge");
  anna.ask({"key", "Escape"});
  anna.windowBecomes("1280x720");

  anna.workWithSlides();
  anna.sees("mini-handle");
  anna.sees("recording-badge");
  anna.keep("in-meeting-08-mini-window-recorded");
  // Taking the permission back ends the recording while only the small window is there. The word
  // that it was saved must wait until the full window can show it.
  server.act("member/may-record", {{"on", false}});
  anna.seesNoMore("recording-badge");
  letPass(2s);  // the file is finished meanwhile
  anna.press("full-window");
  EXPECT_TRUE(waitFor([&] { return anna.ask({"read all"}).as<std::string>()->contains("Recording saved"); }, 30s));
}

TEST_F(MiniWindow, TellsOfALostConnectionAsTheWholeScreenDoes) {
  anna.signIn("anna");
  anna.join("stand-up");
  server.act("member/share", {{"user", "Mira Holm"}});
  // Both views, full screen and small, have to show the loss and then recover by themselves:
  // nothing is pressed, and up to 60 seconds are allowed for it.
  const auto getsLost = [&](const char* picture) {
    server.act("member/drop", {{"seconds", 5}});
    anna.sees("reconnecting");
    anna.keep(picture);
    anna.seesNoMore("reconnecting", 60s);
  };
  anna.press("fullscreen");
  anna.seesNoMore("leave");
  getsLost("in-meeting-10-fullscreen-reconnecting");
  anna.ask({"key", "Escape"});
  anna.windowBecomes("1280x720");
  anna.workWithSlides();
  anna.sees("mini-handle");
  getsLost("in-meeting-08-mini-window-reconnecting");
}

// Ben is a host here, so he can admit people and is asked how to leave. Everything up to that
// question happens in the small window.
TEST_F(MiniWindow, IsEnoughToTakePartAndToComeBack) {
  server.act("waiting-room", {{"seconds", 0}});
  anna.signIn("ben");
  anna.join("interview");
  anna.workWithSlides();
  anna.windowBecomes("330x400 above");
  anna.press("camera");
  anna.seesNoMore("no-picture");
  server.act("waiting-room/knock", {{"meeting", "interview"}, {"name", "Noor Aziz"}});
  anna.sees("Noor Aziz entered the waiting room");
  anna.keep("in-meeting-09-somebody-waits");
  letPass(700ms);  // by then it has been read
  anna.press("admit");
  anna.seesNoMore("admit");

  server.act("media/silence", {{"seconds", 5}});
  server.act("member/lose", {{"meeting", "interview"}, {"user", "ben"}});
  anna.sees("rejoin");
  anna.sees("mini-handle");
  anna.keep("in-meeting-09-connection-lost");
  // Nobody presses "rejoin"; the client must find its way back alone within 30 seconds.
  anna.seesNoMore("rejoin", 30s);

  anna.press("leave");  // asks a host, which takes the whole window
  anna.windowBecomes("1280x720");
  anna.keep("in-meeting-09-leaving");
  anna.press("leave-meeting");
  anna.reaches("/home");
}

}  // namespace
