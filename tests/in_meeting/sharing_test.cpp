// Two people who want to show something. build/pictures/ keeps what they saw.
#include "core/utils/json.h"
#include "support/person.h"
#include "support/share_questions.h"

namespace {

using namespace std::chrono_literals;

// Ben's takeover has two steps, a question and then the choice of what to show. Anna's share must
// outlive the first and end only with the second, so both ways out are tried before the one that
// goes through.
TEST(SharingInMeeting, AHostTakesOverWhenTheirOwnIsSeen) {
  PracticeServer server;
  Person ben{server}, anna{server};
  // The comma joins both calls into the loop's body, so each person has signed in and joined
  // before the next one begins.
  for (Person* who : {&ben, &anna}) who->signIn(who == &ben ? "ben" : "anna"), who->join("stand-up");
  anna.press("share");
  anna.press("Quarterly results");
  ben.sees("sharer");

  ben.press("share");
  ben.sees("Share instead?");
  ben.sees("Anna Berger is sharing their screen. Sharing yours will stop theirs.");
  ben.keep("in-meeting-15-share-instead");
  ben.press("cancel");
  ben.press("share");
  ben.press("confirm");
  ben.sees("Quarterly results");
  // By now Ben has confirmed, yet Anna still presents afterwards: confirming alone stops nobody,
  // and backing out of the choice costs her nothing.
  ben.press("Cancel");  // nothing to show after all
  ben.seesNoMore("Quarterly results");
  anna.sees("You are presenting your screen");

  ben.press("share");
  ben.press("confirm");
  ben.press("Quarterly results");
  ben.sees("You are presenting your screen");
  anna.seesNoMore("Sharing");  // the button
  anna.sees("sharer");
  anna.sees("Share");  // the server stops her by taking the right to share, and gives it back at once
  // Pressing the same button as Ben did gives Anna no question to confirm, but an answer that
  // sends her to him.
  anna.press("share");
  anna.sees("Ben Okafor is sharing their screen. Ask them to stop first.");
}

TEST(SharingInMeeting, WhatWasChosenByMistakeIsStoppedAtOnce) {
  PracticeServer server;
  Person anna{server};
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("share");
  anna.press("Quarterly results");
  anna.sees("Sharing");  // the button
  // While she shares, the button offers "Stop sharing" instead of the choice of what to show.
  anna.press("share");
  anna.press("Stop sharing");
  anna.seesNoMore("Sharing");
}

TEST(SharingInMeeting, WhoUndocksSharesNothingMore) {
  PracticeServer server;
  Person anna{server, {.screen = "3840x1200"}}, ben{server};
  anna.docks();
  for (Person* who : {&ben, &anna}) who->signIn(who == &ben ? "ben" : "anna"), who->join("stand-up");
  anna.press("share");
  anna.press("external");
  anna.sees("You are presenting your screen");
  ben.sees("sharer");
  // Nobody presses stop here. Losing what is shared has to end the share on both sides, for Anna's
  // own notice as well as for what Ben sees.
  anna.undocks();
  anna.seesNoMore("You are presenting your screen");
  anna.sees("Share");
  ben.seesNoMore("sharer");
}

/// The desktop's question may lie behind the meeting by then.
TEST(SharingInMeeting, ASecondPressAsksTheDesktopAnewAndLeavingWithdrawsTheQuestion) {
  PracticeServer server;
  const MessageBus bus;
  // It stands after the bus and before Anna, so that her client is gone before the desktop and the
  // bus it talks to.
  ShareQuestions desktop{bus};
  Person anna{server, {.bus = bus.address()}};
  anna.worksOnWayland();
  anna.signIn("anna");
  anna.join("stand-up");
  for (int presses = 1; presses <= 3; ++presses) {
    anna.press("share");
    // Each press asks anew and withdraws the question before it, so one stays open: after the
    // second press two are asked and one is withdrawn.
    EXPECT_TRUE(waitFor([&] { return desktop.asked == presses && desktop.withdrawn == presses - 1; }, 30s));
  }
  anna.press("leave");
  // The loop ends with three asked and two withdrawn. Leaving has to take back the third.
  EXPECT_TRUE(waitFor([&] { return desktop.withdrawn == 3; }, 30s));
}

class ASharer : public testing::Test {
 protected:
  // Leaves Anna with the choice open and nothing chosen, so that a test can disturb the connection
  // before she shares.
  void SetUp() override {
    anna.signIn("anna");
    anna.join("stand-up");
    anna.press("share");
    anna.sees("Quarterly results");
  }
  void share() {
    anna.press("Quarterly results");
    anna.sees("You are presenting your screen");
  }
  void isBackWithoutHerScreen() {
    anna.sees("Excellent", 60s);
    // The wait is longer than that pause, so a share that was wrongly tried again would have come
    // back by the time of the check.
    letPass(6s);  // what has failed is tried again after five seconds
    EXPECT_EQ(anna.ask({"sees", "sharer"}), app::Value(false));
    anna.sees("Share");
  }

  PracticeServer server;
  Person anna{server};
};

TEST_F(ASharer, SeesAndStopsWhatWouldGoOnAfterALoss) {
  share();
  server.act("rest/silence", {{"seconds", 10}});
  server.act("member/lose");
  anna.sees("rejoin");
  // She stops while "rejoin" is shown, so the stop has to hold for the connection that comes
  // after.
  anna.press("share");
  anna.press("Stop sharing");
  isBackWithoutHerScreen();
}

TEST_F(ASharer, SeesAndStopsWhatIsStillOnItsWay) {
  server.act("member/drop", {{"unnoticed", 60}});
  anna.press("Quarterly results");
  anna.sees("Sharing");  // the button
  // The button already says "Sharing" while no sharer is seen: the share is wanted, but has not
  // arrived.
  EXPECT_EQ(anna.ask({"sees", "sharer"}), app::Value(false));
  anna.press("share");
  anna.press("Stop sharing");
  // This second drop is not an unnoticed one. The repair that follows must not bring along the
  // share she has stopped meanwhile.
  server.act("member/drop");
  isBackWithoutHerScreen();
}

TEST_F(ASharer, StopsForWhoTookOverWhileHerConnectionWasRepaired) {
  share();
  server.act("member/drop", {{"seconds", 3}, {"forget", true}});
  // Comes right after the drop, so that Mira shares during the three seconds in which Anna is away
  // and can't be told.
  server.act("member/share", {{"user", "Mira Holm"}});
  anna.sees("reconnecting");
  anna.seesNoMore("reconnecting", 60s);
  anna.seesNoMore("Sharing");  // the button
}

TEST_F(ASharer, StopsIfItWasForbiddenWhileHerConnectionWasRepaired) {
  share();
  server.act("member/drop", {{"seconds", 3}, {"forget", true}});
  // The permission is taken while she is away, so her client has to find it out on its return and
  // end the share by itself.
  server.act("meeting/policy", {{"participantScreenShareOn", false}});
  anna.seesNoMore("You are presenting your screen", 60s);
}

TEST_F(ASharer, ShowsNobodyWhatIsWhisperedToHer) {
  share();
  // Joining opens the channel anew, and what comes with the history has no notice: not before she has caught up.
  ASSERT_TRUE(waitFor([&] { return app::toJsonText(server.look("realtime")).contains("/stand-up/chat/read"); }));
  server.act("member/say", {{"user", "Mira Holm"}, {"text", "For all"}});
  anna.sees("Mira Holm: For all");
  server.act("member/say", {{"user", "Mira Holm"}, {"text", "Between us"}, {"to", "anna"}});
  // The message to all was announced with name and text. This one may say only that something has
  // come, since the others see her screen.
  anna.sees("Chat: New messages");
}

}  // namespace
