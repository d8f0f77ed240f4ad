#include "first_meeting/client.h"
#include "providers/meetings/meeting_rooms_provider.h"

namespace app {
namespace {

class MeetingsPageTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    openAt("/home");
  }
};

TEST_F(MeetingsPageTest, ShowsWhatComesAndWhatHasBeen) {
  clickText("Meetings");
  EXPECT_TRUE(reads("Immediate Next Meeting"));
  EXPECT_TRUE(reads("Starts in * minute*"));
  EXPECT_TRUE(reads("Design review"));
  clickText("Budget");
  click("close-details");
  click("copy-link");
  EXPECT_TRUE(reads("Join link copied"));

  server->act("fill", {{"user", "anna"}, {"pastMeetings", 72}});
  click("tab-previous");
  EXPECT_TRUE(reads("Immediate Last Meeting"));
  EXPECT_TRUE(waitFor([&] { return isShown("Today") || isShown("Yesterday"); }));  // after midnight
  appRouterProvider()->go("/home");
  ASSERT_TRUE(reads("Start Meeting"));
  clickText("Meetings");
  EXPECT_TRUE(reads("Immediate Last Meeting"));
}

TEST_F(MeetingsPageTest, StartsAMeetingOnceHoweverOftenItIsPressed) {
  clickText("Meetings");
  ASSERT_TRUE(waitFor([&] { return find("start-meeting"); }));
  driver::doubleClick(find("start-meeting"));
  EXPECT_TRUE(reaches("/room/design-review/preview?starting=1"));
}

TEST_F(MeetingsPageTest, FiltersAndOpensMeetingsInANarrowWindow) {
  appRouterProvider()->go("/meetings");
  show(ui::make<RootView>(), {560, 800});
  ASSERT_TRUE(sees("filter"));
  ASSERT_TRUE(reads("Weekly planning"));  // somebody else's
  meetingRoomsProvider()->update([](auto& view) { view.role = MeetingRoleFilter::host; });
  EXPECT_TRUE(waitFor([&] { return !isShown("Weekly planning"); }));
  click("filter");
  click("reset-filters");
  EXPECT_TRUE(reads("Weekly planning"));
  click("apply-filters");
  ASSERT_TRUE(gone("apply-filters"));
  clickText("Weekly planning");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().starts_with("/meetings/"); }));
  click("leave-details");
  click("open-highlight");
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location().starts_with("/meetings/"); }));
}

TEST_F(MeetingsPageTest, AGrowingWindowHasThePagesColourAtItsEdgeBeforeItIsDrawn) {
  driver::settle();
  GdkWindow* const shown = gtk_widget_get_window(window);
  gdk_window_resize(shown, 1600, 900);
  int x = 0, y = 0;
  gdk_window_get_origin(shown, &x, &y);
  GdkPixbuf* const edge = gdk_pixbuf_get_from_window(gdk_get_default_root_window(), x + 1590, y + 890, 1, 1);
  EXPECT_EQ(gdk_pixbuf_get_pixels(edge)[0], 0xF8);
  g_object_unref(edge);
}

TEST_F(MeetingsPageTest, SaysWhyNothingIsThereAndTriesAgain) {
  clickText("Meetings");
  ASSERT_TRUE(reads("Design review"));
  server->act("rest/fail", {{"call", "GET /meetings/previous-sessions"}, {"status", 503}});
  click("tab-previous");
  click("retry");
  EXPECT_TRUE(reads("Immediate Last Meeting"));
}

}  // namespace
}  // namespace app
