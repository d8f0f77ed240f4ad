// A shared screen that fills the whole screen of who looks at it. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

// Covers the whole way: two presses fill the screen, the controls vanish, a lost connection
// changes nothing, and the end of the share gives the window back.
TEST(Fullscreen, ShowsASharedScreenUntilItEnds) {
  PracticeServer server;
  Person anna(server);
  anna.signIn("anna");
  anna.join("stand-up");
  server.act("member/share", {{"user", "Mira Holm"}});
  anna.sees("sharer");
  anna.keep("in-meeting-10-share");
  // Kept to compare with at the end, when the window must have the same size and state again.
  const std::string window = anna.window();
  const auto pressed = std::chrono::steady_clock::now();
  anna.pressTwice("sharer");
  anna.sees("Mira Holm is sharing their screen");
  anna.windowBecomes("1920x1200 fullscreen");
  anna.seesNoMore("leave");
  anna.seesNoMore("fullscreen");
  // The controls must not vanish too early: at least three seconds have to lie between the presses
  // and their disappearance.
  EXPECT_GE(std::chrono::steady_clock::now() - pressed, 3s);
  anna.keep("in-meeting-10-share-fullscreen");
  server.act("member/drop", {{"user", "anna"}});
  letPass(2s);
  // The connection was dropped two seconds ago, and the screen must still be filled.
  EXPECT_EQ(anna.window(), "1920x1200 fullscreen");
  server.act("member/share", {{"user", "Mira Holm"}, {"on", false}});
  anna.windowBecomes(window);
  anna.sees("leave");
}

// Opens chat, menu and full screen on top of each other and expects each Back to take away just
// one of them; only when nothing is left does it ask about leaving.
TEST(Fullscreen, BackClosesOneThingAfterTheOtherBeforeItAsks) {
  PracticeServer server;
  Person anna(server);
  anna.signIn("anna");
  anna.join("stand-up");
  const auto back = [&] { anna.ask({"key", "Back"}); };
  server.act("member/share", {{"user", "Mira Holm"}});
  anna.sees("sharer");
  const std::string window = anna.window();
  anna.press("chat");
  anna.press("share-menu");
  anna.sees("Share Screen");
  back();
  anna.seesNoMore("Share Screen");
  anna.press("fullscreen");
  anna.windowBecomes("1920x1200 fullscreen");
  back();
  anna.windowBecomes(window);
  anna.sees("chat-panel");
  back();
  anna.seesNoMore("chat-panel");
  back();
  anna.sees("Leave the meeting?");
  letPass(600ms);  // or it is taken for a key that is held
  back();
  anna.seesNoMore("Leave the meeting?");
  // The last Back closed the question and did not answer it, so she is still in the meeting.
  EXPECT_EQ(anna.location(), "/room/stand-up");

  anna.press("chat");
  anna.press("share-menu");
  anna.sees("Share Screen");
  anna.follow("zunaro://join/design-review");  // closes them all at once: it isn't followed a second time
  anna.sees("Leave the meeting?");
  anna.seesNoMore("Share Screen");
  anna.seesNoMore("chat-panel");
  anna.press("cancel");
  anna.seesNoMore("Leave the meeting?");

  anna.press("more");
  anna.press("Change Display Name");
  anna.sees("modal-input");
  anna.type("Ann");
  anna.follow("zunaro://join/budget");
  anna.sees("Leave the meeting?");
  anna.press("cancel");
  anna.seesNoMore("Leave the meeting?");
  // The name she was typing must survive a link that was followed and then cancelled.
  anna.sees("Ann");
}

}  // namespace
