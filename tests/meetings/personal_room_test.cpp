/*
 * Drives the personal room: its id, its passcode, its form and its place in wide and narrow
 * windows. The fixture signs in, opens the room's tab and waits for its title. The tests then
 * change the room through its form and look for the result where it has to arrive as well: in the
 * signed-in user, on the clipboard, in the repository or in the number of calls the server has
 * counted.
 */
#include "core/utils/deep_link_utils.h"
#include "data/repositories/auth_repository.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/meetings/personal_room_provider.h"

namespace app {
namespace {

class PersonalRoomTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    openAt("/meetings");
    click("tab-room");
    ASSERT_TRUE(reads("Anna's room"));
  }
  // A member rather than a step of SetUp, so the replacement is there before the page first asks
  // for the provider and lasts as long as the fixture.
  const Subscription impatient_ = personalRoomProvider.replace(
      [] { return std::make_shared<PersonalRoomNotifier>(std::chrono::milliseconds(100)); });
  // Follows whoever is signed in, so the same call gives another id after a login. Somebody with a
  // personal id has to be signed in.
  static std::string roomId() { return *authNotifierProvider()->state().user()->personalMeetingId; }
  void saveAs(const std::string& id) {
    ASSERT_TRUE(waitFor([&] { return find("field-room-id"); }));
    gtk_entry_set_text(GTK_ENTRY(find("field-room-id")), id.c_str());
    click("save-room");
  }
};

TEST_F(PersonalRoomTest, GetsAnotherIdThatIsThenUsedEverywhere) {
  const std::string before = roomId();
  // Signs in as ben just to learn an id that is in use, then returns to anna.
  await(authNotifierProvider()->login("ben", "practice"));
  const std::string taken = roomId();
  await(authNotifierProvider()->login("anna", "practice"));
  openAt("/meetings");
  click("tab-room");

  click("edit-room");
  // Breaks both rules of the message: four digits instead of 16, and a leading 0.
  saveAs("0123");
  EXPECT_TRUE(reads("Enter a 16-digit meeting ID that does not start with 0"));
  GtkWidget* form = gtk_widget_get_ancestor(find("field-room-id"), GTK_TYPE_SCROLLED_WINDOW);
  GtkAdjustment* position = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(form));
  gtk_adjustment_set_value(position, gtk_adjustment_get_upper(position));
  // Read back rather than assumed, because GTK limits the value to the upper end less one page.
  // Saving again has to scroll up from here to the mistake.
  const double atEnd = gtk_adjustment_get_value(position);
  click("save-room");
  EXPECT_TRUE(waitFor([&] { return gtk_adjustment_get_value(position) < atEnd; })) << "the mistake is out of view";
  saveAs(taken);
  EXPECT_TRUE(reads("This id is taken."));
  EXPECT_EQ(roomId(), before);

  // What comes after the id fails: it is changed only once.
  server->refuse("PUT /meetings/{m}", "Not now.");
  // The blanks are dropped, which leaves 16 digits. The id is saved although the update after it
  // is refused.
  saveAs("1234 5678 9012 3456");
  EXPECT_TRUE(reads("Not now."));
  EXPECT_EQ(roomId(), "1234567890123456");
  // The id is already in place, so saving again may send only the rest and this count must not
  // grow.
  const auto changes = server->count("PUT /meetings/personal/meeting-id");
  click("save-room");
  EXPECT_TRUE(reads("Personal room updated"));
  EXPECT_EQ(server->count("PUT /meetings/personal/meeting-id"), changes);
  EXPECT_TRUE(reads("*1234 5678 9012 3456*"));
  click("copy-invitation");
  ASSERT_TRUE(reads("Invitation copied"));
  EXPECT_TRUE(copied().contains(DeepLinkUtils::buildWebJoinLink("1234567890123456")));
}

TEST_F(PersonalRoomTest, KeepsItsNewIdWhileTheProfileCannotBeFetched) {
  // A hundred failures keep the profile out of reach for the whole test, so the new id has to be
  // taken over without fetching it.
  server->act("rest/fail", {{"call", "GET /users/profile"}, {"status", 503}, {"times", 100}});
  click("edit-room");
  saveAs("1234567890123456");
  ASSERT_TRUE(reads("Personal room updated"));
  ASSERT_TRUE(gone("save-room"));
  click("copy-invitation");
  ASSERT_TRUE(reads("Invitation copied"));
  EXPECT_TRUE(copied().contains(DeepLinkUtils::buildWebJoinLink("1234567890123456")));
  EXPECT_EQ(await(authRepositoryProvider()->getCachedUser())->personalMeetingId, "1234567890123456");  // next start
}

TEST_F(PersonalRoomTest, KeepsWhatWasChangedOnAnotherDevice) {
  // A repository of its own plays the other device; the page is not told of the change.
  MeetingRepository elsewhere;
  ASSERT_TRUE(await(elsewhere.updateMeeting(
      roomId(), {.title = "Anna's room", .isPasswordProtected = true, .meetingPassword = "2468"})));
  click("edit-room");
  ASSERT_TRUE(waitFor([&] { return find("participant-chat"); }));
  gtk_button_clicked(GTK_BUTTON(find("participant-chat")));  // further down
  click("save-room");
  ASSERT_TRUE(reads("Personal room updated"));
  // The form was opened for the chat setting alone. Saving it must not put back an older state of
  // the passcode.
  EXPECT_EQ(await(elsewhere.getMeetingById(roomId()))->meetingPassword, "2468");
  EXPECT_TRUE(waitFor([] { return personalRoomProvider()->state().room->chatPermission == "NO_ONE"; }));
}

TEST_F(PersonalRoomTest, AsksBeforeAChangeIsLost) {
  click("edit-room");
  click("passcode-on");
  // Escape has to ask first once something was changed. Keeping leaves the form with its new
  // field; discarding closes it.
  driver::press(window, GDK_KEY_Escape);
  clickText("Keep editing");
  ASSERT_TRUE(gone("confirm"));
  ASSERT_TRUE(find("field-passcode"));
  driver::press(window, GDK_KEY_Escape);
  clickText("Discard");
  EXPECT_TRUE(gone("save-room"));
}

TEST_F(PersonalRoomTest, KeepsItsPlacesWhenItIsChangedOnASmallerPlan) {
  // The plan now allows 5 while the room has 100 places. Saving the untouched form must not cut
  // them down.
  server->act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 5}});
  click("edit-room");
  click("save-room");
  EXPECT_TRUE(reads("Personal room updated"));
  EXPECT_EQ(await(MeetingRepository().getMeetingById(roomId()))->maxParticipants, 100);
}

TEST_F(PersonalRoomTest, IsAPageOfItsOwnInANarrowWindow) {
  // Leaves the room's tab that SetUp opened, so that view-all at the end leads to the upcoming
  // meetings.
  meetingRoomsProvider()->openTab(MeetingRoomsTab::upcoming);
  appRouterProvider()->go("/home");
  show(ui::make<RootView>(), {560, 800});
  click("home-more");
  clickText("Meeting with Personal ID");
  click("room-settings");
  ASSERT_TRUE(reads("Anna's room"));
  click("edit-room");
  // Nothing was changed, so this closes at once; with the passcode switched on below, closing has
  // to ask.
  click("cancel-form");
  ASSERT_TRUE(gone("cancel-form"));
  click("edit-room");
  click("passcode-on");
  click("close-form");
  clickText("Discard");
  ASSERT_TRUE(gone("cancel-form"));
  click("back");
  ASSERT_TRUE(reaches("/home"));
  click("view-all");
  EXPECT_TRUE(reads("IMMEDIATE NEXT MEETING"));
}

TEST_F(PersonalRoomTest, HidesItsPasscodeUntilOneWantsToSeeIt) {
  click("edit-room");
  click("passcode-on");
  ASSERT_TRUE(waitFor([&] { return find("field-passcode"); }));
  // One character short of the four that are needed.
  gtk_entry_set_text(GTK_ENTRY(find("field-passcode")), "123");
  click("save-room");
  EXPECT_TRUE(reads("Min 4 characters"));
  gtk_entry_set_text(GTK_ENTRY(find("field-passcode")), " 2468 ");
  gtk_widget_activate(find("field-passcode"));
  ASSERT_TRUE(waitFor([&] { return !find("save-room"); }));
  // Seven dots for a passcode of four characters, so not even its length is given away.
  EXPECT_TRUE(reads("•••••••"));
  EXPECT_FALSE(isShown("*2468*"));
  clickText("Show");
  EXPECT_TRUE(reads("*2468*"));
}

TEST_F(PersonalRoomTest, IsSetUpAndEnteredWithTheDigitsOfAnyKeyboard) {
  const auto enter = [&](const char* field, const char* text) {
    // Text can be set in an insensitive entry too, so without this wait it could arrive before the
    // form is ready for it.
    ASSERT_TRUE(waitFor([&] { return find(field) && gtk_widget_is_sensitive(find(field)); })) << field;
    gtk_entry_set_text(GTK_ENTRY(find(field)), text);
    gtk_widget_activate(find(field));
  };
  click("edit-room");
  click("passcode-on");
  ASSERT_TRUE(waitFor([&] { return find("field-passcode"); }));
  // Bengali digits for 246810, and below for 5123 4567 8901 2345. Ben types the same numbers in
  // Devanagari, and the route at the end must have them as plain digits.
  gtk_entry_set_text(GTK_ENTRY(find("field-passcode")), "২৪৬৮১০");
  saveAs("৫১২৩ ৪৫৬৭ ৮৯০১ ২৩৪৫");
  ASSERT_TRUE(waitFor([&] { return !find("save-room"); }));
  // Started while anna is still signed in, so that ben finds the room running.
  await(meetingRepositoryProvider()->startPersonalMeeting());

  signIn("ben");
  openAt("/guest-join");
  enter("meeting", "५१२३४५६७८९०१२३४५");
  enter("passcode", "२४६८१०");
  EXPECT_TRUE(reaches("/room/5123456789012345/preview"));
}

TEST_F(PersonalRoomTest, GetsMoreRoomAsSoonAsTheTextIsLarge) {
  const auto setTextSize = [](double factor) {
    // The setting counts in 1024ths of a dot per inch: a factor of 1.5 gives 96 × 1024 × 1.5 =
    // 147456.
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * PANGO_SCALE * factor), nullptr);
  };
  resize({900, 700});
  const auto width = [&] {
    return gtk_widget_get_allocated_width(gtk_widget_get_ancestor(find("edit-room"), GTK_TYPE_SCROLLED_WINDOW));
  };
  const int usual = width();
  setTextSize(1.5);
  EXPECT_TRUE(waitFor([&] { return width() > usual; }));
  // The setting holds for the whole process, so going back also spares the tests that follow.
  setTextSize(1);
  EXPECT_TRUE(waitFor([&] { return width() == usual; })) << width() << ", not " << usual;
}

TEST_F(PersonalRoomTest, OffersToJoinWhoIsInside) {
  ASSERT_TRUE(reads("Start"));
  server->act("meeting/start", {{"meeting", roomId()}});  // a practice participant comes in
  // Leaves the page and returns, after which the button has to offer joining instead of starting.
  clickText("Home");
  clickText("Meetings");
  EXPECT_TRUE(reads("Join"));
}

}  // namespace
}  // namespace app
