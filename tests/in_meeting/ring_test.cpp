// Somebody is missing in a meeting, and is called. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

TEST(Ring, ReachesWhoIsMissingOnAnyPage) {
  PracticeServer server;
  Person anna(server);
  const auto call = [&](const char* automatic) {
    server.act("ring", {{"meeting", "interview"}, {"automatic", automatic}});
  };
  anna.signIn("anna");
  anna.press("profile-menu");  // whatever is open, the call lies above it
  waitFor([&] { return app::toJsonText(server.look("realtime")).contains("/user/queue/ring"); });
  call("false");
  anna.sees("Ben Okafor is calling you");
  anna.keep("in-meeting-07-ring");
  anna.type(" ");  // meant for something else
  anna.sees("ring-decline");
  anna.press("ring-decline");
  anna.seesNoMore("Incoming call");

  call("true");
  anna.sees("Your meeting is starting");
  server.refuse("POST /meetings/rings/{r}/accept", "The call is over.");
  anna.press("ring-accept");
  anna.sees("The call is over.");
  anna.reaches("/home");

  call("false");
  anna.press("Accept");  // the word
  anna.reaches("/room/interview/preview");
}

TEST(Ring, IsAcceptedOnlyOnceAHalfFilledFormIsGivenUp) {
  PracticeServer server;
  Person anna(server);
  constexpr const char* kAccept = "POST /meetings/rings/{r}/accept";
  const auto answer = [&](const char* meeting, const char* aboutTheForm) {
    server.act("ring", {{"meeting", meeting}});
    anna.press("ring-accept");
    anna.press(aboutTheForm);
    anna.seesNoMore(aboutTheForm);
  };
  anna.signIn("anna");
  waitFor([&] { return app::toJsonText(server.look("realtime")).contains("/user/queue/ring"); });
  anna.press("schedule");
  anna.fill("field-title", "Half a thought");
  answer("interview", "Keep editing");
  EXPECT_TRUE(waitFor([&] { return server.count("POST /meetings/rings/{r}/decline") == 1; }));
  EXPECT_EQ(server.count(kAccept), 0u);

  server.refuse(kAccept, "The call is over.");
  answer("interview", "Discard");
  anna.sees("The call is over.");
  anna.sees("save-meeting");  // nothing is lost for nothing

  // Also when the question is there before the call.
  anna.ask({"key", "Escape"});
  anna.sees("Discard");
  answer("budget", "Discard");
  anna.reaches("/room/budget/preview");
}

}  // namespace
