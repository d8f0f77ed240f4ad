// Somebody who looks for yesterday's recording, the link for tomorrow and who came: a whole client, used through its
// window. build/pictures/ keeps what one sees.
#include "support/person.h"

namespace {

// Gives each test its own practice server and a client that talks to it. The language is chosen on
// construction, because the client is made with it.
class Hub : public testing::Test {
 protected:
  explicit Hub(const char* language = "en") : anna(server, {.language = language}) {
    // An administrator for the test that opens Host Management; the other tests sign in as anna.
    server.act("account", {{"username", "olga"}, {"firstName", "Olga"}, {"role", "ADMIN"}});
  }

  // Brings the control within reach before pressing it, for those that may lie outside the visible
  // part of a page.
  void press(const char* control) {
    anna.reach(control);
    anna.press(control);
  }
  // Returns only after the window has the new size, for instance "900x600", so that a picture kept
  // next shows the new layout.
  void size(const char* width, const char* height) {
    anna.ask({"size", width, height});
    anna.windowBecomes(std::string(width) + "x" + height);
  }

  // Declared before the person, who is built with it: it is there first and goes last.
  PracticeServer server;
  Person anna;
};

TEST_F(Hub, FindsWhatHasBeenAndWhatComes) {
  server.act("fill", {{"user", "anna"}, {"pastMeetings", 72}});
  anna.signIn("anna");
  anna.press("recordings");
  anna.sees("Hiring 10");
  anna.seesNoMore("Budget 1");
  anna.keep("meetings-01-recorded");
  anna.press("Home");
  anna.press("Meetings");
  anna.sees("Hiring 10");
  // Budget 1 was absent among the recordings; this press has to bring it into the list.
  press("only-recorded");
  anna.sees("Budget 1");
  anna.reach("load-more");
  anna.ask({"key", "Return"});
  // End goes to the end of what is loaded at that moment. It is pressed again on each try, since
  // the list may grow after an earlier press, until meeting 72 is in sight.
  const auto seesTheLast = [&] {
    anna.ask({"key", "End"});  // the keyboard is still in the list
    return anna.ask({"sees", "Design review 72"}) == app::Value(true);
  };
  EXPECT_TRUE(waitFor(seesTheLast));
  anna.keep("meetings-05-all");

  press("tab-upcoming");
  anna.sees("Immediate Next Meeting");
  anna.press("Design review");
  size("900", "600");
  anna.keep("meetings-03-next");
  press("show-details");
  anna.sees("Ben Okafor");
  anna.keep("meetings-08-details");
  press("person-menu");
  anna.press("Remove");
  anna.press("confirm");
  anna.sees("Ben Okafor removed");
  anna.ask({"key", "Back"});
  press("more");
  anna.press("Show QR");
  anna.sees("done");
  anna.keep("meetings-07-share");
}

TEST_F(Hub, KeepsTheOwnRoom) {
  anna.signIn("anna");
  anna.press("Meetings");
  press("tab-room");
  press("edit-room");
  anna.keep("meetings-11-settings");
  press("passcode-on");
  anna.fill("field-passcode", "2468\n");
  // Seven dots for a passcode of four digits: the row does not give its length away.
  anna.sees("•••••••");
  anna.keep("meetings-10-room");
  // Both features go off while the client is running, so the form has to leave them out when it is
  // opened again.
  for (const char* feature : {"waiting_room", "sip_dial_in"})
    server.act("feature", {{"feature", feature}, {"on", false}});
  press("edit-room");
  anna.sees("Join before host");
  anna.seesNoMore("Waiting Room");
  anna.seesNoMore("Allow phone dial-in");
  anna.keep("meetings-12-smaller-plan");
}

TEST_F(Hub, TellsWhoCameAndWhoMayHost) {
  server.act("fill", {{"user", "olga"}, {"pastMeetings", 24}});
  anna.signIn("olga");
  anna.press("Reports");
  anna.sees("Showing: 1 to 10 of 24");
  anna.keep("meetings-13-reports");
  size("900", "600");
  anna.keep("meetings-13-reports-small");
  press("report-row");
  press("unique-users");
  anna.sees("olga@example.org");
  anna.keep("meetings-13-people");
  press("close-report");
  anna.press("Host Management");
  anna.sees("ben@example.org");
  anna.keep("meetings-14-hosts");
}

TEST_F(Hub, SaysWhyNothingIsThere) {
  anna.signIn("anna");
  // The way to each page, with the call that fills it. The refusal must be in place before the
  // page is opened, and nothing here lifts it before Retry.
  const std::pair<const char*, const char*> pages[] = {{"tab-previous", "GET /meetings/previous-sessions"},
                                                       {"tab-room", "GET /meetings/{m}"},
                                                       {"Reports", "GET /reports/meetings"}};
  anna.press("Meetings");
  for (const auto& [way, call] : pages) {
    server.refuse(call, "Not now.");
    anna.press(way);
    anna.sees("Not now.");
    anna.keep(std::string("meetings-16-") + way);
    anna.press("Retry");
    anna.seesNoMore("Not now.");
  }
}

class ArabicHub : public Hub {
 protected:
  ArabicHub() : Hub("ar") {}
};

TEST_F(ArabicHub, NeedsNoPointer) {
  anna.signIn("anna");
  const auto goTo = [&](const char* control) {
    // Stops at the control or after 60 tabs. The assertion then names the control that was not
    // reached; it leaves only this lambda, so the test goes on.
    for (int i = 0; i < 60 && anna.ask({"focus"}) != app::Value(control); ++i) anna.ask({"key", "Tab"});
    ASSERT_EQ(anna.ask({"focus"}), app::Value(control)) << control;
    anna.ask({"key", "Return"});
  };
  goTo("dashboard");
  goTo("tab-recurring");
  anna.sees("highlight");
  anna.keep("meetings-17-arabic");
  goTo("show-details");
  anna.sees("leave-details");
  anna.keep("meetings-17-details");
  goTo("leave-details");
  anna.sees("tab-upcoming");
}

}  // namespace
