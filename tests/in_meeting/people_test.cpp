// Somebody leads a meeting: lets people in, calls who is missing, quiets who is loud. build/pictures/ keeps what
// they saw.
#include "support/person.h"

namespace {

// The steps build on each other: the declined call leaves a row to ring again from, the accepted
// one brings Anna to the door, and only an admitted Anna can be muted, asked to unmute and seen
// reacting. The second half walks through the host's menus and checks where each entry leads.
TEST(MeetingPeople, AreLetInCalledAndQuietedByTheirHost) {
  PracticeServer server;
  server.act("waiting-room", {{"seconds", 0}});
  Person ben(server, {.locale = "tr_TR.UTF-8"}), anna(server);
  anna.signIn("anna");
  ben.signIn("ben");
  ben.join("interview");
  ben.press("participants");
  ben.sees("In the Meeting (2)");
  ben.sees("Ben Okafor (You)");

  // Reads the server's realtime state as text until the destination turns up in it. The first ring
  // waits for both destinations, since news sent before anybody listens could be missed.
  const auto hears = [&](const char* destination) {
    return waitFor([&] { return app::toJsonText(server.look("realtime")).contains(destination); });
  };
  EXPECT_TRUE(hears("/user/queue/ring-status") && hears("/topic/meeting/interview/hosts"));
  ben.press("ring");
  ben.sees("Ringing…");
  anna.press("ring-decline");
  ben.sees("Declined");
  ben.keep("in-meeting-11-not-here-yet");
  ben.press("ring-again");
  anna.press("ring-accept");
  anna.sees("Audio & Video Settings");
  anna.press("join");
  anna.sees("Waiting to be admitted");
  ben.sees("Answered your call");
  ben.seesNoMore("not-here-yet");  // she is at the door
  server.act("waiting-room/knock", {{"meeting", "interview"}, {"name", "Noor Aziz"}});
  ben.sees("Waiting room (2)");
  ben.keep("in-meeting-09-waiting-room");
  ben.reach("reject");
  ben.ask({"key", "Return"});  // for whoever came last
  // Noor knocked after Anna, so the rejection takes her and 2 becomes 1. That Anna is the one left
  // shows below, where accepting the remaining row brings her into the room.
  ben.sees("Waiting room (1)");
  EXPECT_EQ(ben.ask({"focus"}), app::Value("reject"));  // the next one's: the keyboard isn't lost with the row
  ben.press("accept");
  anna.reaches("/room/interview");
  ben.sees("In the Meeting (3)");
  ben.seesNoMore("waiting-room");

  ben.press("mute-all");
  ben.sees("All participants muted");
  ben.keep("in-meeting-07-participants");
  letPass(std::chrono::seconds(1));  // nobody is asked who has just been muted
  ben.press("Ask to unmute");        // the last one's
  ben.sees("Asked Anna Berger to unmute");
  anna.sees("Ben Okafor asked you to unmute");

  anna.press("react");
  anna.keep("in-meeting-14-react");
  anna.press("👏");
  ben.sees("reaction");
  ben.keep("in-meeting-14-reaction");

  ben.press("participants-menu");
  ben.press("Invite");
  ben.sees("Meeting QR Code");
  ben.keep("in-meeting-16-invite");
  ben.press("done");
  ben.press("chat-menu");
  ben.press("Chat settings");
  ben.sees("Show chat previews");
  // Looked for before and after the change of tab, the two texts show that one page replaces the
  // other instead of being added to it.
  ben.seesNoMore("Animate emojis");
  ben.press("tab-reaction");
  ben.sees("Animate emojis");
  ben.seesNoMore("Show chat previews");
  ben.press("camera-menu");
  ben.press("Video Settings");
  ben.sees("Video & effects");
  ben.press("microphone-menu");
  ben.press("Audio Settings");
  ben.sees("Audio");
  ben.press("share-menu");
  ben.sees("Play Video");
  ben.press("Screen share settings");
  ben.sees("When others share");
}

// Four presses at one spot must become three admissions and no call, though the list shrinks under
// the mouse and the answers are slow.
TEST(MeetingPeople, AreLetInAndRestrictedAsQuicklyAsTheirHostPresses) {
  PracticeServer server;
  server.act("waiting-room", {{"seconds", 0}});
  Person ben(server);
  ben.signIn("ben");
  ben.join("interview");
  ben.press("participants");
  ben.sees("ring");  // somebody hasn't come
  const auto knock = [&](const char* name) {
    server.act("waiting-room/knock", {{"meeting", "interview"}, {"name", name}});
  };
  knock("Noor Aziz");
  // The mouse is put on the button while Noor is the only one waiting. The other two knock
  // afterwards, so the list grows while the mouse rests.
  EXPECT_TRUE(waitFor([&] { return ben.ask({"point at", "accept"}) == app::Value(true); }));
  for (const char* name : {"Olga Petrova", "Max Weber"}) knock(name);
  ben.sees("Waiting room (3)");
  server.act("rest/delay", {{"seconds", 0.5}});
  for (int people = 0; people < 4; ++people) ben.ask({"press again"});  // where the mouse is; once too often
  ben.seesNoMore("waiting-room");
  // The counts below are read once, without polling. A request too many from the fourth press
  // needs this second to arrive, or it would go unnoticed.
  letPass(std::chrono::seconds(1));
  EXPECT_EQ(server.count("POST /meetings/{m}/waiting-room/admit"), 3);
  EXPECT_EQ(server.count("POST /meetings/{m}/ring"), 0);

  ben.press("more");
  ben.press("Meeting Option");
  // The answers are still held back by half a second, so these three changes follow each other
  // without waiting. Each must reach the server as a request of its own, hence 3.
  for (const char* right : {"Unmute themselves", "Start their video", "Share their screen"}) ben.press(right);
  EXPECT_TRUE(waitFor([&] { return server.count("PUT /meetings/{m}") == 3; }));
}

TEST(MeetingPeople, HaveTheirFacesWheneverTheirPageIsTurnedTo) {
  PracticeServer server;
  Person anna(server);
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("camera");
  server.act("meeting/people", {{"count", 9}});
  anna.press("next-page");
  anna.sees("Lena Fox");
  letPass(std::chrono::milliseconds(1500));  // until those on the first page aren't received any more
  anna.press("previous-page");
  anna.sees("Jonas Weber");
  anna.seesNoMore("no-picture");
  anna.keep("in-meeting-14-first-page-again");
}

// The tile is followed through both ways of switching: the camera button brings it back, and the
// tile's own menu takes it away again.
TEST(MeetingPeople, AreHiddenWithoutVideoAlsoByTheirOwnTile) {
  PracticeServer server;
  Person anna(server);
  anna.signIn("anna");
  // A camera has to exist before it can be turned on further down. Joining leaves it off, which is
  // why her tile goes at first.
  anna.ask({"cameras", "Laptop"});
  anna.join("stand-up");
  anna.press("participants");
  anna.press("people-menu");
  anna.press("Hide non-video participants");
  anna.press("panel-close");
  anna.seesNoMore("Anna Berger (You)");
  anna.press("camera");
  anna.sees("Anna Berger (You)");
  anna.press("participant-menu");  // of who came last
  anna.press("Stop video");
  anna.seesNoMore("Anna Berger (You)");
}

}  // namespace
