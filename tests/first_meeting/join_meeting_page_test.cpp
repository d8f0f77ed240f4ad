
/*
 * Leads somebody from a link, a typed id or a pasted invitation to the lobby and checks what is
 * asked or told on the way. A test opens an address as a guest or signed in, fills fields by
 * widget id, and waits for the router to reach an address or for a text to show. What the page
 * passes on travels as extra values of the route, so it is read after the lobby has been reached.
 * Trouble and changes of a meeting are ordered from the test server with act, before the step that
 * is to meet them.
 */
#include "core/utils/deep_link_utils.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/meetings/meeting_share.h"

namespace app {
namespace {

using namespace std::chrono_literals;

class JoinMeetingPageTest : public ClientTest {
 protected:
  // Waits until the field exists and takes input, since a page may still be building it or have it
  // locked. A failing ASSERT_TRUE returns from this helper and not from the test that called it.
  void fill(const char* id, const std::string& text) {
    ASSERT_TRUE(waitFor([&] { return find(id) && gtk_widget_is_sensitive(find(id)); })) << id;
    type(id, text.c_str());
  }
  // Activating an entry is what Return does in it, so the form is sent without its button.
  void enter(const char* id, const std::string& text) {
    fill(id, text);
    gtk_widget_activate(find(id));
  }
  /// What the lobby is told of what was typed.
  std::string handedOver(const char* key) {
    // A missing value and an empty one both come out as "", so expecting "" doesn't tell them
    // apart.
    const auto* text = appRouterProvider()->state().top().extra.get<std::string>(key);
    return text ? *text : "";
  }
};

TEST_F(JoinMeetingPageTest, ALinkLeadsToTheLobbyByItselfUnlessTheMeetingWasLeft) {
  signIn();
  openAt("/join/budget?pwd=" + DeepLinkUtils::encodePasscode("246810"));
  EXPECT_TRUE(reaches("/room/budget/preview"));
  EXPECT_EQ(handedOver("passcode"), "246810");
  EXPECT_EQ(handedOver("name"), "");

  // After markLeft the room's own address leads back to the join page with rejoin=1, and the lobby
  // comes after a click instead of by itself.
  roomReentryGuardProvider()->markLeft("stand-up");
  appRouterProvider()->go("/room/stand-up");
  ASSERT_TRUE(reaches("/join/stand-up?rejoin=1"));
  click("submit");
  EXPECT_TRUE(reaches("/room/stand-up/preview"));
}

TEST_F(JoinMeetingPageTest, TakesAWholeInvitation) {
  signIn();
  openAt("/guest-join");
  enter("meeting", buildMeetingShareText("Budget", "budget", "246810", "", {}));
  EXPECT_TRUE(reaches("/room/budget/preview"));
  EXPECT_EQ(handedOver("passcode"), "246810");
}

TEST_F(JoinMeetingPageTest, WorksWhilePagesFade) {
  // The setting belongs to the whole process, so it is switched off again at the end of the test.
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", TRUE, nullptr);
  signIn();
  openAt("/home");
  click("join");
  enter("meeting", "stand-up");
  EXPECT_TRUE(reaches("/room/stand-up/preview"));
  EXPECT_TRUE(sees("cameras"));
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
}

TEST_F(JoinMeetingPageTest, AsksForWhatIsMissingAndSaysWhatIsWrong) {
  authNotifierProvider()->restore();
  openAt("/guest-join");
  fill("name", "Zoë");
  click("submit");
  EXPECT_TRUE(reads(texts.meeting_meetingIdRequired));
  enter("meeting", "nowhere");
  EXPECT_TRUE(reads(texts.meeting_notFoundCheckId));
  EXPECT_TRUE(sees("error-icon"));
  EXPECT_TRUE(waitFor([&] { return gtk_widget_has_focus(find("meeting")); }));
  // The failure strikes a single call: the same meeting is found again on the next entry.
  server->act("rest/fail", {{"call", "GET /meetings/public/{m}"}, {"status", 503}});
  enter("meeting", "budget");  // trouble says nothing about the id
  EXPECT_TRUE(reads("Server error. Please try again later."));
  enter("meeting", "https://meet.example/join/budget");
  EXPECT_TRUE(reads(texts.meeting_passwordRequired));
  EXPECT_STREQ(gtk_entry_get_text(GTK_ENTRY(find("meeting"))), "budget");
  enter("passcode", "1");
  EXPECT_TRUE(reads("Incorrect meeting password. Please check and try again."));
  enter("passcode", "246810");
  EXPECT_TRUE(reaches("/room/budget/preview"));
}

TEST_F(JoinMeetingPageTest, ALinkWithoutItsPasscodeAsksForItBeforeItSaysThatItIsMissing) {
  signIn();
  openAt("/join/budget");
  EXPECT_TRUE(waitFor([&] { return find("passcode") && gtk_widget_has_focus(find("passcode")); }));
  EXPECT_FALSE(isShown(texts.meeting_passwordRequired));
  click("submit");
  EXPECT_TRUE(reads(texts.meeting_passwordRequired));
  enter("passcode", "246810");
  EXPECT_TRUE(reaches("/room/budget/preview"));
}

TEST_F(JoinMeetingPageTest, AGuestGivesANameOnceAndTheHostStartsTheMeeting) {
  authNotifierProvider()->restore();
  openAt("/join/stand-up");
  // The inner check runs at each poll, so even a passing focus on the meeting's field fails the
  // test.
  EXPECT_TRUE(waitFor([&] {
    GtkWidget* typedInto = ui::focusOf(window);
    const std::string field = typedInto ? gtk_widget_get_name(typedInto) : "";
    EXPECT_NE(field, "meeting") << "the first letters would replace the meeting";
    return field == "name";
  }));
  EXPECT_FALSE(isShown(texts.meeting_nameRequired));  // they have just come
  click("submit");
  EXPECT_TRUE(reads(texts.meeting_nameRequired));
  enter("name", " Zoë ");
  EXPECT_TRUE(reaches("/room/stand-up/preview"));
  EXPECT_EQ(handedOver("name"), "Zoë");

  // The name given for the first meeting is still known, so this page goes straight on to the
  // meeting's state.
  appRouterProvider()->go("/join/design-review");
  EXPECT_TRUE(reads("The meeting hasn't started yet. Please wait for the host to start it."));
  click("host-login");
  ASSERT_TRUE(reaches("/login"));
  signIn("anna");
  EXPECT_TRUE(reaches("/room/design-review/preview"));
  EXPECT_EQ(server->count("POST /meetings/{m}/start"), 1);
}

TEST_F(JoinMeetingPageTest, WhoWaitsForTheHostGetsInAndWhoComesTooLateIsToldSo) {
  signIn("ben");
  // Two calls get no connection and the third gets through. Nothing is clicked in between, so the
  // page has to ask again by itself.
  server->act("rest/fail", {{"call", "GET /meetings/public/{m}"}, {"status", 0}, {"times", 2}});
  openAt("/join/design-review");
  EXPECT_TRUE(reads(texts.failure_noConnection));
  EXPECT_TRUE(reads(texts.meeting_notStartedYet));
  server->act("meeting/start", {{"meeting", "design-review"}});
  EXPECT_TRUE(reaches("/room/design-review/preview"));

  server->act("meeting/end", {{"meeting", "design-review"}});
  appRouterProvider()->go("/home");
  appRouterProvider()->go("/join/design-review");
  EXPECT_TRUE(reads(texts.meeting_ended));
}

TEST_F(JoinMeetingPageTest, WhoIsStillTypingANewNameIsNotTakenAlong) {
  authNotifierProvider()->restore();
  openAt("/join/design-review");
  enter("name", "Alexandra");
  EXPECT_TRUE(reads(texts.meeting_notStartedYet));
  // Typed but not sent: when the meeting starts, the page must neither take "Ale" along nor fall
  // back on "Alexandra".
  fill("name", "Ale");
  server->act("meeting/start", {{"meeting", "design-review"}});
  EXPECT_TRUE(waitFor([&] { return !isShown(texts.meeting_notStartedYet); }));
  EXPECT_EQ(appRouterProvider()->location(), "/join/design-review");
  enter("name", "Alex");
  EXPECT_TRUE(reaches("/room/design-review/preview"));
  EXPECT_EQ(handedOver("name"), "Alex");
}

TEST_F(JoinMeetingPageTest, AsksWhoIsMuchTooEarly) {
  signIn();
  const auto planned = [](std::chrono::minutes until, bool isRoom) {
    const auto start = std::chrono::system_clock::now() + until;
    MeetingCreateRequest request{.title = "Planning", .scheduledStartTime = start, .scheduledEndTime = start + 1h};
    request.recurringRoom = isRoom;
    return await(meetingRepositoryProvider()->createMeeting(request)).value().meetingUuid;
  };
  // The question comes at 32 minutes and not at 30, so the limit lies between them. Closing it is
  // no consent, which is why the count of starts stays at 0 until "confirm".
  const auto early = planned(32min, false);
  openAt("/join/" + early);
  EXPECT_TRUE(reads("Start meeting early?"));
  click("close-mark");
  click("submit");
  EXPECT_TRUE(reads("Start meeting early?"));
  EXPECT_EQ(server->count("POST /meetings/{m}/start"), 0);
  click("confirm");
  EXPECT_TRUE(reaches("/room/" + early + "/preview"));
  // A recurring room is let through without the question even ten hours ahead.
  for (const auto& other : {planned(30min, false), planned(600min, true)}) {
    appRouterProvider()->go("/join/" + other);
    EXPECT_TRUE(reaches("/room/" + other + "/preview"));
  }
}

}  // namespace
}  // namespace app
