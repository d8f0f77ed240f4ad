/*
 * Drives the page of a single meeting: its menu, its sessions and recordings, and how it copes
 * when the server refuses, falls silent or has lost the meeting. The fixture signs in and opens
 * the home page; openDetails goes on to the list, picks the row and waits for the start time.
 * Refusals and silences are set on the server before the click that is to meet them.
 */
#include "core/utils/deep_link_utils.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "support/save_dialog.h"

namespace app {
namespace {

class MeetingDetailsPageTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    openAt("/home");
  }
  void openDetails(const char* meeting) {
    clickText("Meetings");
    ASSERT_TRUE(reads(meeting));
    // Looked up within the rows, since the same title can stand elsewhere in the window.
    driver::click(gtk_test_find_label(find("meeting-rows"), meeting));
    click("show-details");
    ASSERT_TRUE(reads("Start Time"));
  }
};

TEST_F(MeetingDetailsPageTest, EndsAMeetingAndStaysAsItWasWhenThatIsRefused) {
  server->act("meeting/start", {{"meeting", "design-review"}});
  openDetails("Design review");
  ASSERT_TRUE(reads("In Progress"));
  ASSERT_TRUE(reads("Ongoing"));  // the session
  // The refusal meets the first round, after which the meeting must still be there to end; the
  // second round gets through.
  server->refuse("POST /meetings/{m}/end", "Not now.");
  for (const char* outcome : {"Not now.", "Meeting ended"}) {
    click("more-actions");
    clickText("End Meeting");
    click("confirm");
    EXPECT_TRUE(reads(outcome));
    EXPECT_TRUE(reads("Start Time"));
    ASSERT_TRUE(gone("confirm"));  // its dialog has the same words as the menu
  }
  EXPECT_TRUE(reads("Ended"));
  EXPECT_TRUE(waitFor([&] { return !isShown("Ongoing"); }));
  EXPECT_FALSE(find("more-actions"));
  click("leave-details");
  EXPECT_TRUE(reads("Meeting Rooms"));
}

TEST_F(MeetingDetailsPageTest, GivesTheKeyboardBackToTheListOnGoingBack) {
  openDetails("Design review");
  // Goes back without a click, so no click can have moved the focus and the list has to take it by
  // itself.
  meetingRoomsProvider()->showList();
  ASSERT_TRUE(reads("Meeting Rooms"));
  GtkWidget* focus = ui::focusOf(window);
  EXPECT_TRUE(focus && gtk_widget_is_ancestor(focus, find("meeting-rows")));
}

TEST_F(MeetingDetailsPageTest, IsLeftWhenTheMeetingIsDeletedThoughTheFirstAnswerGotLost) {
  openDetails("Design review");
  // Status 0 takes the place of an answer. The deletion is confirmed just once below, so any
  // repeated call has to come without asking again.
  server->act("rest/fail", {{"call", "DELETE /meetings/{m}"}, {"status", 0}});
  click("more-actions");
  clickText("Delete Meeting");
  click("confirm");
  EXPECT_TRUE(reads("Meeting deleted"));
  EXPECT_TRUE(reads("Meeting Rooms"));
}

TEST_F(MeetingDetailsPageTest, FollowWhatHasBecomeOfTheMeetingElsewhere) {
  const auto elsewhere = meetingRepositoryProvider();
  openDetails("Design review");
  // A refresh that fails has to say so and yet leave the details that were already shown.
  server->refuse("GET /meetings/{m}", "Not now.");
  click("refresh-details");
  EXPECT_TRUE(reads("Error loading meeting"));
  EXPECT_TRUE(isShown("Start Time"));
  ASSERT_TRUE(await(elsewhere->updateMeeting(
      "design-review", {.title = "Design review", .isPasswordProtected = true, .meetingPassword = "2468"})));
  click("refresh-details");
  ASSERT_TRUE(reads("*2468*"));
  click("copy-link");
  // The link has to carry the password that came with the refresh, not the state in which the page
  // was opened.
  EXPECT_EQ(copied(), DeepLinkUtils::buildWebJoinLink("design-review", "2468"));

  // Another page covers the details while the meeting is deleted. On coming back they have to
  // notice, say so and give way to the list.
  appRouterProvider()->push("/guest-join");
  ASSERT_TRUE(gone("refresh-details"));
  ASSERT_TRUE(await(elsewhere->deleteMeeting("design-review")));
  appRouterProvider()->pop();
  EXPECT_TRUE(reads("Meeting deleted"));
  EXPECT_TRUE(reads("Meeting Rooms"));
}

TEST_F(MeetingDetailsPageTest, KeepWhoStartsTheMeetingUntilItHasBegun) {
  openDetails("Design review");
  // Two seconds of silence keep the start under way, so the click on Home falls in between: the
  // location stays, and the room opens once the answer is there.
  server->act("rest/silence", {{"seconds", 2}});
  click("start-meeting");
  driver::settle();
  clickText("Home");
  EXPECT_EQ(appRouterProvider()->location(), "/meetings");
  EXPECT_TRUE(reaches("/room/design-review/preview?starting=1"));
}

TEST_F(MeetingDetailsPageTest, NameTheZoneOfTheTimesThatTheyShow) {
  ASSERT_TRUE(await(meetingRepositoryProvider()->updateMeeting(
      "design-review", {.title = "Design review", .hostTimeZone = "America/New_York"})));
  show(ui::make<RootView>(), {560, 800});
  appRouterProvider()->push("/meetings/design-review");
  // Whatever follows GMT is accepted, so the check holds in summer and winter alike.
  EXPECT_TRUE(reads("GMT*"));
  EXPECT_FALSE(isShown("America/New_York"));
}

TEST_F(MeetingDetailsPageTest, MakeWayForWhoAsksForTheList) {
  openDetails("Design review");
  click("dashboard");
  ASSERT_TRUE(reads("Meeting Rooms"));
  click("show-details");
  // Home is chosen while the details are open. Asking for the list afterwards must show the list
  // and not bring them back.
  clickText("Home");
  click("view-all");
  EXPECT_TRUE(reads("Meeting Rooms"));
}

TEST_F(MeetingDetailsPageTest, ShareTheSameInvitationFromTheQrCode) {
  openDetails("Budget");
  click("more-actions");
  clickText("Show QR");
  click("share");
  ASSERT_TRUE(reads("Invitation copied to clipboard"));  // there is no mail program here
  EXPECT_EQ(copied(), "Budget\n" + DeepLinkUtils::buildWebJoinLink("budget", "246810") +
                          "\nMeeting ID: budget\nPassword: 246810");
}

TEST_F(MeetingDetailsPageTest, TakesSomebodyOffTheMeeting) {
  openDetails("Design review");
  click("person-menu");
  clickText("Remove");
  click("confirm");
  EXPECT_TRUE(reads("Ben Okafor removed"));
  EXPECT_TRUE(waitFor([&] { return !find("person-menu"); }));
}

TEST_F(MeetingDetailsPageTest, SavesARecordingAlsoWhenThePageIsLeft) {
  const TempFolder folder;
  server->act("fill", {{"user", "anna"}, {"pastMeetings", 60}});
  click("recordings");
  ASSERT_TRUE(reads("Immediate Last Meeting"));
  EXPECT_TRUE(reads("* 10"));  // every tenth was recorded
  EXPECT_FALSE(isShown("* 9"));
  // Spawned before the click, because the dialog it answers is not open yet and the test has to go
  // on meanwhile.
  spawn(chooseWhere(folder / "", "Hiring 10.mp4"));
  click("recording");
  ASSERT_TRUE(waitFor([&] { return openFileDialog(); }));
  // The page goes while the dialog is still open, so the saving must not depend on it: the message
  // has to appear on the home page.
  appRouterProvider()->go("/home");
  EXPECT_TRUE(reads("Recording saved: *Hiring 10.mp4"));
  // The name alone would also fit an empty file, so the size is looked at too.
  EXPECT_GT(std::filesystem::file_size(folder / "Hiring 10.mp4"), 1000U);
}

TEST_F(MeetingDetailsPageTest, ShowsWhatWasRecordedInASession) {
  clickText("Meetings");
  meetingRoomsProvider()->update([](auto& view) { view.opened = "weekly"; });
  ASSERT_TRUE(waitFor([&] { return find("session"); }));
  // The session has to open by keyboard alone, with Return on the focused row.
  gtk_widget_grab_focus(find("session"));
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(reads("Failed"));
  EXPECT_TRUE(find("play-recording"));
  // Once the sessions are on the page a failed refresh adds its message and a retry beside them,
  // and the retry takes the message away again.
  server->refuse("GET /meetings/{m}/sessions", "Not now.");
  gtk_widget_activate(find("refresh-sessions"));
  EXPECT_TRUE(reads("Not now."));
  EXPECT_TRUE(find("play-recording"));  // what was there stays
  gtk_widget_activate(find("retry-sessions"));
  EXPECT_TRUE(waitFor([&] { return !isShown("Not now."); }));
}

}  // namespace
}  // namespace app
