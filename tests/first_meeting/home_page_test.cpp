/*
 * Drives the home page as a signed-in person would: clicks go to the real widgets, and the results
 * are read from the labels, the router's location and the server's count of requests. Most tests
 * sign in first and then open the page, so that it shows that person's meetings. Failures, delays
 * and limits are set on the server just before the step they are meant for, and ClientTest resets
 * them after each test. One test sets the meeting list directly, to change it at a moment that the
 * server couldn't hit reliably.
 */
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/meetings/meeting_list_provider.h"

namespace app {
namespace {

class HomePageTest : public ClientTest {};

TEST_F(HomePageTest, ShowsWhatComesNextAndSaysWhenItCannot) {
  server->act("rest/fail", {{"call", "GET /meetings/host/my-meetings"}, {"status", 503}});
  signIn();
  openAt("/home");
  ASSERT_TRUE(sees("retry"));
  // A list that can't be loaded must not sign anybody out.
  EXPECT_TRUE(authNotifierProvider()->state().user());
  click("retry");
  EXPECT_TRUE(reads("Design review"));
  EXPECT_TRUE(isShown("Weekly planning"));
  EXPECT_FALSE(isShown("Stand-up"));  // it runs already

  // Hers to start and delete, his to join.
  EXPECT_TRUE(find("start-meeting"));
  EXPECT_TRUE(find("join-meeting"));
  // Several rows may have this control; the first belongs to "Design review", which is the one
  // that goes.
  click("delete-meeting");
  click("confirm");
  EXPECT_TRUE(waitFor([&] { return !isShown("Design review"); }));
  EXPECT_TRUE(isShown("Weekly planning"));
}

TEST_F(HomePageTest, DeletesNoMeetingThatHasOnlyJustComeUnderTheMouse) {
  signIn();
  // They start one and two hours from now, which gives the list more rows to move up when one is
  // deleted.
  for (const int hours : {1, 2}) {
    const Time start = std::chrono::system_clock::now() + std::chrono::hours(hours);
    ASSERT_TRUE(await(meetingRepositoryProvider()->createMeeting({.title = "Lesson " + std::to_string(hours),
                                                                  .scheduledStartTime = start,
                                                                  .scheduledEndTime = start + std::chrono::hours(1)})));
  }
  openAt("/home");
  ASSERT_TRUE(reads("Lesson 2"));
  // This keeps the new list away long enough to see that the row goes without it.
  server->act("rest/delay", {{"seconds", 0.5}});
  click("delete-meeting");
  // The second press is stamped with this time, from before the rows moved. It was aimed at what
  // was there then, so it must not open the question for the row that has come into its place.
  const guint32 time = driver::now();
  click("confirm");
  ASSERT_TRUE(waitFor([&] { return !isShown("Design review"); }));
  EXPECT_TRUE(meetingListNotifierProvider()->state().syncing);  // its row doesn't wait for the new list
  letPass(std::chrono::milliseconds(400));                      // a busy client gets to the next press late
  // That of "Lesson 1", which was further down.
  driver::click(find("delete-meeting"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  driver::settle();
  EXPECT_FALSE(find("confirm"));
  EXPECT_FALSE(isShown("Design review"));
  // A press with a present time is taken, so the row isn't blocked for good.
  click("delete-meeting");
  EXPECT_TRUE(sees("confirm"));
}

TEST_F(HomePageTest, LeadsToMeetingsAndToTheOwnRoomInANarrowWindow) {
  signIn();
  appRouterProvider()->go("/home");
  // At this width the personal room is reached through the "home-more" menu.
  show(ui::make<RootView>(), {560, 800});
  const auto openOwnRoom = [&] {
    click("home-more");
    clickText("Meeting with Personal ID");
    ASSERT_TRUE(reads("Personal Meeting Room"));
  };
  openOwnRoom();
  click("copy-id");
  EXPECT_TRUE(reads("Meeting ID copied"));
  EXPECT_TRUE(find("start-room"));  // one may want more of it
  click("invite");
  // There is no mail program here.
  ASSERT_TRUE(reads("Invitation copied to clipboard"));
  // Only the beginning is compared, as the address that follows depends on the server.
  EXPECT_TRUE(copied().starts_with("Anna's room\nQARN Meeting\nhttp")) << copied();

  ASSERT_TRUE(gone("start-room"));
  click("home-more");
  clickText("Scan QR Code");
  click("close-scanner");
  EXPECT_TRUE(gone("scanner"));
  EXPECT_EQ(appRouterProvider()->location(), "/home");

  click("join-meeting");
  ASSERT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview"); }));
  // Going back has to bring the home page up again, with its menu in working order.
  appRouterProvider()->pop();
  ASSERT_TRUE(sees("home-more"));
  openOwnRoom();
  click("start-room");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
}

TEST_F(HomePageTest, TakesAPressOnTheNameOfWhatOneWants) {
  signIn();
  openAt("/home");
  // The click lands on the label, not on the button around it, and still has to count.
  clickText("Recording");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() != "/home"; }));
  appRouterProvider()->go("/home");
  clickText("Start Meeting");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
}

TEST_F(HomePageTest, StartsOneMeetingHoweverOftenOnePresses) {
  signIn();
  openAt("/home");
  ASSERT_TRUE(sees("start-type"));  // the wide form
  // Both presses come before the server's answer can have changed the page, so the page itself has
  // to ignore the second.
  driver::doubleClick(find("start"));
  ASSERT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
  EXPECT_EQ(server->count("POST /meetings/personal/start"), 1);

  appRouterProvider()->pop();
  click("start-type");
  clickText("Automatically Generated");
  driver::doubleClick(find("start"));
  ASSERT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
  // This route is counted apart from the personal one, so the start above doesn't add to it.
  EXPECT_EQ(server->count("POST /meetings"), 1);

  appRouterProvider()->pop();
  // The meetings started above already use up a limit of one, so the next start has to be refused.
  server->act("limit", {{"metricKey", "tenant.meetings.concurrent.max"}, {"limit", 1}});
  click("start");
  EXPECT_TRUE(reads("Your plan allows 1 meeting at a time. End one before starting another."));
  click("plan-limit-ok");
  EXPECT_TRUE(gone("plan-limit-ok"));
  EXPECT_EQ(appRouterProvider()->location(), "/home");
}

TEST_F(HomePageTest, StartsAMeetingOnASmallPlanAndLeavesNoneThatCannotStart) {
  signIn();
  openAt("/home");
  server->act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 20}});
  // The meeting is created before it is started, so a refusal here would leave one behind that
  // nobody asked for. The client has to delete it.
  server->refuse("POST /meetings/{m}/start", "Not now.");
  click("start-type");
  clickText("Automatically Generated");
  click("start");
  EXPECT_TRUE(reads("Could not start the meeting"));
  EXPECT_TRUE(waitFor([] { return server->count("DELETE /meetings/{m}") == 1; }));
  // The refusal is spent, so the same button has to work now, which it wouldn't if the failure had
  // left it busy.
  click("start");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
}

TEST_F(HomePageTest, FinishesWhatOneAskedForAlsoWhenTheListChangesMeanwhile) {
  // It replaces the client's list without asking the server, where the meetings remain.
  const auto listIs = [](std::vector<MeetingModel> meetings) {
    meetingListNotifierProvider()->set({.meetings = std::move(meetings)});
  };
  signIn();
  openAt("/home");
  ASSERT_TRUE(sees("start-meeting"));
  // A copy, because the list it comes from is about to be replaced.
  const auto meetings = *meetingListNotifierProvider()->state().meetings;
  click("delete-meeting");
  ASSERT_TRUE(sees("confirm"));
  // The row that opened the question disappears with this, but the question has to stay until it
  // is answered.
  listIs({});
  driver::settle();
  EXPECT_TRUE(find("confirm"));
  click("cancel");
  ASSERT_TRUE(gone("confirm"));

  listIs(meetings);
  // The answer to the start is held back for 0.3 seconds, so the row is gone by the time it comes.
  // The preview has to open all the same.
  server->act("rest/silence", {{"seconds", 0.3}});
  click("start-meeting");
  listIs({});
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().ends_with("/preview?starting=1"); }));
}

}  // namespace
}  // namespace app
