/*
 * Walks through the recent meetings page with one stored meeting, put in before the page opens. A
 * guest who clicks it comes to the join form with the meeting filled in; somebody signed in sees
 * its details, leaves them and empties the list.
 */
#include "first_meeting/client.h"

namespace app {
namespace {

class RecentMeetingsTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    storageServiceProvider()->clearRecentMeetings();
    storageServiceProvider()->addRecentMeeting(
        {.meetingUuid = "stand-up", .title = "Stand-up", .joinedAt = std::chrono::system_clock::now()});
  }
};

TEST_F(RecentMeetingsTest, LeadGuestsBackIntoTheMeeting) {
  openAt("/recent-meetings");
  click("recent-meeting");
  ASSERT_TRUE(reaches("/guest-join"));
  EXPECT_TRUE(waitFor([&] { return find("meeting"); }));
  EXPECT_STREQ(gtk_entry_get_text(GTK_ENTRY(find("meeting"))), "stand-up");
}

TEST_F(RecentMeetingsTest, ShowDetailsToWhoIsSignedInAndCanBeForgotten) {
  signIn();
  openAt("/recent-meetings");
  click("recent-meeting");
  EXPECT_TRUE(reads("In Progress"));
  click("leave-details");
  // The details must be gone first, as the next clicks belong to the list.
  ASSERT_TRUE(waitFor([&] { return !find("leave-details"); }));
  click("clear-history");
  click("confirm");
  EXPECT_TRUE(reads("No Recent Meetings"));
  EXPECT_FALSE(find("clear-history"));
}

}  // namespace
}  // namespace app
