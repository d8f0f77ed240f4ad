/*
 * Drives the list of meetings in a wide window and, with a second fixture, in a narrow one, where
 * each tab keeps a filter of its own. The tests click and press keys, and set the view state
 * through the meeting rooms provider where they need a particular filter at once. The narrow
 * fixture leaves opening the page to each test, since refusals and past sessions often have to be
 * on the server before the page makes its first calls.
 */
#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "l10n/dates.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/meetings/previous_meetings_provider.h"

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
  // The tab is not clicked again: the page has to remember it across the visit to the home page.
  EXPECT_TRUE(reads("Immediate Last Meeting"));
}

TEST_F(MeetingsPageTest, LeadsTheArrowKeysOnFromWhereOneHasClicked) {
  clickText("Meetings");
  clickText("Budget");
  // Nothing is focused by hand, so the click on the row must have brought the keyboard there for
  // Down to go on from it.
  driver::press(window, GDK_KEY_Down);
  GtkWidget* const focus = ui::focusOf(window);
  EXPECT_TRUE(focus && gtk_widget_is_ancestor(focus, find("meeting-rows")));
}

TEST_F(MeetingsPageTest, OffersNoStartOfWhatIsOver) {
  // Makes set public, so that the test can put in a state of its own.
  struct Previous : PreviousMeetingsNotifier {
    using PreviousMeetingsNotifier::set;
  };
  const auto previous = std::make_shared<Previous>();
  // Has to come before the page is opened, or that would take the usual notifier. The handle keeps
  // the replacement in place until the test ends.
  const auto replaced = previousMeetingsProvider.replace([=] { return previous; });
  openAt("/meetings");
  click("tab-previous");
  // An answer still under way would overwrite the state set below, so loading has to be over
  // first.
  ASSERT_TRUE(waitFor([&] { return previous->state().meetings && !previous->state().loading; }));
  MeetingModel over = previous->state().meetings->at(0);
  over.title = "Without a session";
  over.sessionId.reset();
  previous->set({.meetings = {{over}}});
  ASSERT_TRUE(reads("Without a session"));
  EXPECT_TRUE(isShown("Immediate Last Meeting"));
  EXPECT_FALSE(find("start-meeting") || find("copy-link"));

  // The left edge of a tab, in the window's coordinates. Changing to the room must not shift the
  // tabs sideways.
  const auto place = [&] {
    int x = 0;
    gtk_widget_translate_coordinates(find("tab-upcoming"), window, 0, 0, &x, nullptr);
    return x;
  };
  const int before = place();
  click("tab-room");
  ASSERT_TRUE(reads("Anna's room"));
  driver::settle();
  EXPECT_EQ(place(), before);
}

TEST_F(MeetingsPageTest, StartsAMeetingOnceHoweverOftenItIsPressed) {
  clickText("Meetings");
  ASSERT_TRUE(waitFor([&] { return find("start-meeting"); }));
  driver::doubleClick(find("start-meeting"));
  EXPECT_TRUE(reaches("/room/design-review/preview?starting=1"));
}

TEST_F(MeetingsPageTest, AGrowingWindowHasThePagesColourAtItsEdgeBeforeItIsDrawn) {
  driver::settle();
  GdkWindow* const shown = gtk_widget_get_window(window);
  // Resizes the GDK window directly and looks before the main loop runs again, so GTK has not
  // drawn the new part yet and its background shows. The point read, 1590 by 890, lies 10 pixels
  // inside the new corner.
  gdk_window_resize(shown, 1600, 900);
  int x = 0, y = 0;
  gdk_window_get_origin(shown, &x, &y);
  // Taken from the root window, so that what counts is the screen itself.
  GdkPixbuf* const edge = gdk_pixbuf_get_from_window(gdk_get_default_root_window(), x + 1590, y + 890, 1, 1);
  // The first byte of a pixel is its red.
  EXPECT_EQ(gdk_pixbuf_get_pixels(edge)[0], 0xF8);
  g_object_unref(edge);
}

TEST_F(MeetingsPageTest, SaysWhyNothingIsThereAndTriesAgain) {
  clickText("Meetings");
  ASSERT_TRUE(reads("Design review"));
  // The failure is used up when the tab is opened, so the retry gets the list.
  server->act("rest/fail", {{"call", "GET /meetings/previous-sessions"}, {"status", 503}});
  click("tab-previous");
  click("retry");
  EXPECT_TRUE(reads("Immediate Last Meeting"));
}

class NarrowMeetingsPageTest : public ClientTest {
 protected:
  void open() {
    signIn();
    appRouterProvider()->go("/meetings");
    show(ui::make<RootView>(), {560, 900});
  }
};

TEST_F(NarrowMeetingsPageTest, EachTabHasAFilterOfItsOwn) {
  open();
  ASSERT_TRUE(reads("Weekly planning"));  // somebody else's
  click("filter");
  click("my-role");
  ASSERT_TRUE(reads("My Role"));
  // The choices have to be open and hold the keyboard before the keys arrive, or Down and Return
  // would go elsewhere.
  driver::settle();
  driver::press(window, GDK_KEY_Down);
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(waitFor([&] { return !isShown("Weekly planning"); }));
  driver::settle();
  click("apply-filters");
  ASSERT_TRUE(gone("apply-filters"));
  click("tab-recurring");
  EXPECT_TRUE(reads("Weekly planning"));
  click("tab-upcoming");
  EXPECT_TRUE(waitFor([&] { return !isShown("Weekly planning"); }));
  // The tabs of a narrow window write to filters of their own, so this one must still be at its
  // default.
  EXPECT_EQ(meetingRoomsProvider()->state().filter, MeetingsFilter());  // that of a wide window
  click("filter");
  click("reset-filters");
  EXPECT_TRUE(reads("Weekly planning"));
}

TEST_F(NarrowMeetingsPageTest, HeadsLaterDaysByTheirDateAndStartsNothingEarlyUnasked) {
  open();
  const auto meetings = meetingRepositoryProvider();
  const Time start = std::chrono::system_clock::now() + std::chrono::days(3);
  const auto later = await(meetings->createMeeting(
      {.title = "Retreat", .scheduledStartTime = start, .scheduledEndTime = start + std::chrono::hours(1)}));
  ASSERT_TRUE(later);
  const auto day = DateTimeUtils::localDay(start);
  // One day and the host's role leave the new meeting as the one to highlight, ahead of those that
  // start sooner.
  meetingRoomsProvider()->update(
      [&](auto& view) { view.mobileUpcoming = {DateRange{day, day}, MeetingRoleFilter::host}; });
  // By now a little less than three days remain, such as 2 days, 23 hours and 59 minutes, and only
  // whole days are named.
  ASSERT_TRUE(reads("Starts in 2 days"));
  EXPECT_TRUE(reads(upperCase(formatDate(start, "d MMMM"))));
  // A start this early has to be confirmed. The count at the end proves that cancelling sent no
  // call.
  click("start-meeting");
  click("cancel");
  ASSERT_TRUE(gone("cancel"));
  click("open-highlight");
  EXPECT_TRUE(reaches("/meetings/" + later->meetingUuid));
  EXPECT_EQ(server->count("POST /meetings/{m}/start"), 0U);
}

TEST_F(NarrowMeetingsPageTest, FiltersAndOpensPreviousMeetings) {
  server->act("fill", {{"user", "anna"}, {"pastMeetings", 60}});
  // The refusal is spent on the first fetch of past sessions, which is why the tab needs a retry.
  server->refuse("GET /meetings/previous-sessions", "Not now.");
  open();
  ASSERT_TRUE(reads("Weekly planning"));
  click("tab-previous");
  click("retry");
  // The pattern wants a blank before the 2, so a title that ends in 12 does not count.
  ASSERT_TRUE(reads("* 2"));
  click("filter");
  click("only-recorded");
  driver::settle();
  click("apply-filters");
  ASSERT_TRUE(gone("apply-filters"));
  ASSERT_TRUE(reads("Hiring 10"));  // every tenth was recorded
  EXPECT_FALSE(isShown("* 2"));
  EXPECT_TRUE(find("recording"));
  EXPECT_EQ(meetingRoomsProvider()->state().mobileUpcoming, MeetingsFilter());
  click("load-more");
  // Recorded are 10, 20, 30, 40, 50 and 60; after loading more, the last of them has to be listed
  // too.
  EXPECT_TRUE(reads("* 60"));
  clickText("Hiring 10");
  EXPECT_TRUE(waitFor([&] { return find("session"); }));
  click("leave-details");
  EXPECT_TRUE(reads("* 20"));
}

TEST_F(NarrowMeetingsPageTest, LooksFurtherBackForWhatTheFilterAsks) {
  server->act("fill", {{"user", "anna"}, {"pastMeetings", 120}});
  open();
  // Asks for more than the 120 filled in, so the last entry is the end of the whole list and not
  // of a page.
  const auto all = await(meetingRepositoryProvider()->getPreviousSessions(200));
  ASSERT_TRUE(all);
  const auto day = DateTimeUtils::localDay(all->back().listingStart());
  // With only that day let through, the earlier pages show nothing. The list has to go on fetching
  // by itself, as nobody clicks for more.
  meetingRoomsProvider()->update([&](auto& view) { view.mobilePrevious.range = DateRange{day, day}; });
  click("tab-previous");
  EXPECT_TRUE(reads(all->back().title));
}

TEST_F(NarrowMeetingsPageTest, LoadsMoreUntilThereIsMoreToSee) {
  server->act("fill", {{"user", "anna"}, {"pastMeetings", 120}});
  open();
  ASSERT_TRUE(reads("Weekly planning"));
  meetingRoomsProvider()->update([](auto& view) { view.mobilePrevious.transcript = true; });  // only the latest has one
  click("tab-previous");
  // A single click: the further pages hold nothing that passes the filter, so loading must go on
  // until none are left.
  click("load-more");
  EXPECT_TRUE(waitFor([] { return !previousMeetingsProvider()->state().hasMore(); }));
  EXPECT_TRUE(gone("load-more"));
}

TEST_F(NarrowMeetingsPageTest, SaysWhyNothingIsThere) {
  server->refuse("GET /meetings/host/my-meetings", "Not now.");
  open();
  EXPECT_TRUE(reads("Error loading meetings"));
  click("retry");
  ASSERT_TRUE(reads("Design review"));
  // The recurring meeting is somebody else's, so asking for the host's role empties the tab.
  meetingRoomsProvider()->update([](auto& view) { view.mobileRecurring.role = MeetingRoleFilter::host; });
  click("tab-recurring");
  EXPECT_TRUE(reads("No recurring meetings"));
  EXPECT_TRUE(reads("Schedule a meeting to get started"));
}

TEST_F(NarrowMeetingsPageTest, TellsWhoRefreshesItThatItStaysAsItWas) {
  open();
  ASSERT_TRUE(reads("Design review"));
  server->refuse("GET /meetings/host/my-meetings", "Not now.");
  click("refresh");
  EXPECT_TRUE(reads("Error loading meetings"));
  // Unlike a first load that fails, a failed refresh must leave the list in place.
  EXPECT_TRUE(isShown("Design review"));
}

TEST_F(NarrowMeetingsPageTest, BuildsOfManyPastSessionsOnlyThoseInSight) {
  constexpr int kSessions = 80;
  for (int i = 0; i < kSessions; ++i)
    for (const char* change : {"meeting/start", "meeting/end"}) server->act(change, {{"meeting", "weekly"}});
  open();
  appRouterProvider()->push("/meetings/weekly");
  ASSERT_TRUE(sees("session"));
  int built = 0;
  // The visitor accepts no widget, so the search runs on through all that are shown and serves as
  // a count.
  ui::findShown(window, [&](GtkWidget* each) {
    built += gtk_widget_get_name(each) == std::string("session");
    return false;
  });
  EXPECT_LT(built, kSessions / 2);
}

}  // namespace
}  // namespace app
