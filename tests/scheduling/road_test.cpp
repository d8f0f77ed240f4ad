// A host who plans meetings, from the home page to the invitations, and changes them: a whole client, used through its
// window. build/pictures/ keeps what she saw.
#include "support/person.h"

namespace {

class Planning : public testing::Test {
 protected:
  // She travels: her computer shows another time than the one she works by.
  Planning() {
    // Set before Person is made, so that the client starts with this zone.
    g_setenv("TZ", "Asia/Dhaka", TRUE);
    // The tests count on these: the form proposes 45 minutes, and the notices after planning end
    // with the copied invitation.
    server.act("settings", {{"timeZone", "Asia/Kolkata"},
                            {"defaultMeetingDurationMinutes", 45},
                            {"defaultWaitingRoom", true},
                            {"defaultRequirePasscode", true},
                            {"autoCopyInvitation", true}});
    anna = std::make_unique<Person>(server);
    anna->signIn("anna");
  }
  // The variable belongs to the whole process and would otherwise reach the tests that run later.
  ~Planning() override { g_unsetenv("TZ"); }

  void press(const char* control) {
    anna->reach(control);
    anna->press(control);
  }
  void fill(const char* field, const char* text) {
    anna->reach(field);
    anna->fill(field, text);
  }
  void keys(std::initializer_list<const char*> names) {
    for (const char* name : names) anna->ask({"key", name});
  }
  // Looks at what the server has sent, which shows more than the notice in the window does.
  std::size_t mails(const char* address) {
    return server.look("mails", {{"to", address}}).get<app::ValueList>("mails")->size();
  }

  // Members go in reverse order, so the client ends before the server it talks to. It is a pointer
  // because the constructor has to set the zone and the settings first.
  PracticeServer server;
  std::unique_ptr<Person> anna;
};

// Saving is held back for one reason after another: no title, a short passcode, a name that is no
// address, a refusal by the service. What was entered stays, so the last attempt needs no new
// input.
TEST_F(Planning, AMeetingAndWhoIsInvited) {
  anna->press("schedule");
  anna->sees("45 minutes");
  anna->keep("schedule-01-new");
  anna->reach("participant-chat");
  anna->keep("schedule-01-new-end");
  anna->press("save-meeting");
  anna->sees("Please enter a meeting title");
  anna->keep("schedule-02-no-title");
  anna->type("Budget talk");  // the field has the keyboard
  fill("field-passcode", "");
  keys({"End", "BackSpace", "BackSpace", "BackSpace"});
  anna->press("save-meeting");
  anna->sees("Min 4 characters");
  anna->keep("schedule-02-short-passcode");
  // Typed without going to the field: the failed save has put the keyboard there.
  anna->type("123456");

  fill("field-invite", "lena");
  anna->sees("lena@example.com");
  anna->keep("schedule-08-part-of-a-name");
  anna->type("\nguest@example.org; Guest@example.org\nsomebody");
  anna->press("save-meeting");
  anna->sees("Please enter a valid email address");
  anna->keep("schedule-08-no-address");
  anna->press("Clear");

  // One call is refused, so pressing the same button again succeeds.
  server.refuse("POST /meetings", "Too many meetings.");
  anna->press("save-meeting");
  anna->sees("Too many meetings.");
  anna->keep("schedule-04-refused");
  anna->press("save-meeting");
  anna->sees("Meeting scheduled successfully • 2 invitations sent • Invitation copied to clipboard");
  anna->sees("Budget talk");
  anna->keep("schedule-03-planned");
  // One mail for each: neither the refused attempt nor the repeated address may have added
  // another.
  EXPECT_EQ(mails("lena@example.com"), 1u);
  EXPECT_EQ(mails("guest@example.org"), 1u);
}

// Follows the order in which Tab visits the form. A field added or moved there changes which field
// the keys below arrive at.
TEST_F(Planning, ByKeyboardAlone) {
  anna->reach("schedule");
  keys({"Return"});
  anna->sees("field-title");
  anna->type("Outlook");
  keys({"Tab"});
  anna->type("Figures of the year");
  keys({"Tab", "Return"});
  anna->sees("next-month");
  anna->keep("schedule-14-calendar");
  // Page_Down turns to the next month and Return takes a day; then Tab and Return open the choice
  // of the time.
  keys({"Page_Down", "Return", "Tab", "Return"});
  anna->sees("hours");
  anna->keep("schedule-05-time");
  keys({"Up", "Return", "Tab", "Return"});
  anna->sees("minutes");
  anna->keep("schedule-06-length");
  // No hours and, after Tab, no minutes: the form doesn't keep a length of zero but makes it 5
  // minutes.
  anna->type("0");
  keys({"Tab"});
  anna->type("0\n");
  anna->sees("5 minutes");
  keys({"Tab", "Return"});
  anna->sees("GMT(-11), Midway/Pago Pago");
  anna->keep("schedule-05-zones");
  // Escape closes the list of zones, not the form; the next field is the switch for repeating.
  keys({"Escape", "Tab", "space"});
  anna->sees("repeat-unit");
  anna->keep("schedule-07-daily");
  // Space turns repeating off again, so a single meeting is planned. Return then answers the
  // question with the button that has the keyboard, and the form stays open.
  keys({"space", "Escape"});
  anna->sees("Discard changes?");
  anna->keep("schedule-11-discard");
  keys({"Return"});
  anna->seesNoMore("Discard changes?");
  // The meeting is made even though its invitations fail. The notice has to tell both, and the
  // count below shows that the meeting wasn't posted again.
  server.refuse("POST /meetings/{m}/invitations/send", "No mail today.");
  fill("field-invite", "ben@example.org");
  // Tab is pressed until the button has the keyboard; the limit of 40 ends the loop if it never
  // gets there.
  for (int i = 0; i < 40 && anna->ask({"focus"}) != app::Value("save-meeting"); ++i) keys({"Tab"});
  keys({"Return"});
  anna->sees("Meeting scheduled successfully • Invitations failed: No mail today. • Invitation copied to clipboard");
  EXPECT_EQ(server.count("POST /meetings"), 1u);

  const auto all = server.look("meetings");
  // The last in the list is the one just planned. It lies in the next month, so joining by the
  // link asks about an early start.
  anna->follow("zunaro://join/" + *all.get<app::ValueList>("meetings")->back().get<std::string>("id"));
  anna->sees("Start meeting early?");
  anna->keep("schedule-12-early");
}

// Builds the last Friday of every month, ten times.
TEST_F(Planning, ASeries) {
  anna->press("schedule");
  anna->type("Review");
  press("repeats");
  press("repeat-unit");
  anna->press("Monthly");
  // Waits until the menu is gone; keys sent before that could still go to it.
  anna->seesNoMore("Weekly");
  anna->reach("repeat-unit");
  keys({"Tab", "Tab", "Down", "Tab", "Return"});  // every month, not on a day: on a weekday
  anna->press("Last");
  anna->seesNoMore("Second");
  keys({"Tab", "Return"});
  anna->press("Friday");
  anna->seesNoMore("Monday");
  keys({"Tab", "Down", "Down", "Tab", "Return"});
  anna->sees("9");
  // Nine steps down end at 10, the number of occurrences that the notice tells.
  for (int i = 1; i < 10; ++i) keys({"Down"});
  keys({"Return"});
  anna->seesNoMore("9");
  anna->keep("schedule-07-last-friday");
  anna->press("save-meeting");
  anna->sees("Recurring meeting scheduled (10 occurrences) • Invitation copied to clipboard");
  anna->sees("Review");
  anna->keep("schedule-07-planned");
}

// Removing and inviting people takes effect at once, with a notice of its own. The agenda and the
// chat setting wait for save-meeting.
TEST_F(Planning, ChangesOfAMeeting) {
  press("edit-meeting");
  anna->sees("Ben Okafor");
  anna->sees("Design review");
  fill("field-agenda", "Colours");
  press("remove-person");
  anna->sees("Remove Ben Okafor from this meeting?");
  anna->keep("schedule-09-remove");
  anna->press("confirm");
  anna->sees("Ben Okafor removed");
  press("add-participants");
  anna->fill("picker-email", "guest@example.org");
  anna->keep("schedule-09-contacts");
  anna->press("done");
  anna->sees("Invitation sent");
  anna->sees("guest@example.org");
  anna->keep("schedule-09-changed");
  press("participant-chat");
  anna->press("Off");
  anna->press("save-meeting");
  anna->sees("Meeting updated successfully");
  anna->seesNoMore("save-meeting");
}

TEST_F(Planning, WithWhatThePlanOffers) {
  // Waits for the form to close, so that what is then read from the server is the saved state.
  const auto save = [&] {
    anna->press("save-meeting");
    anna->seesNoMore("save-meeting");
  };
  // True if at least one meeting has it. The dereference relies on every meeting from the server
  // having a dialIn field.
  const auto hasDialIn = [&] {
    const auto all = server.look("meetings");
    return std::ranges::any_of(*all.get<app::ValueList>("meetings"),
                               [](const app::Value& meeting) { return *meeting.get<bool>("dialIn"); });
  };
  server.act("dial-in-numbers", {{"numbers", "+1 555 0100"}});
  press("edit-meeting");
  press("dial-in");
  anna->keep("schedule-10-all");
  save();
  EXPECT_TRUE(hasDialIn());
  // Turned off after the meeting was saved with dial-in, so it keeps an option that a new meeting
  // is no longer offered.
  for (const char* feature : {"waiting_room", "cloud_recording", "local_recording", "sip_dial_in"})
    server.act("feature", {{"feature", feature}, {"on", false}});
  anna->press("schedule");
  anna->seesNoMore("waiting-room");
  anna->reach("ring");
  anna->keep("schedule-10-none");
  // Asked once, without waiting: reach("ring") has shown that the form is up, so an option that
  // isn't seen is left out and not merely late.
  for (const char* option : {"dial-in", "auto-record"})
    EXPECT_EQ(anna->ask({"sees", option}), app::Value(false)) << option;
  anna->press("close-form");
  anna->seesNoMore("save-meeting");
  press("edit-meeting");
  press("dial-in");  // what is on can still be turned off
  anna->keep("schedule-10-dial-in");
  save();
  EXPECT_FALSE(hasDialIn());
}

}  // namespace
