// What a meeting's page has missed while the realtime channel was away, or the service didn't answer.
#include "core/utils/json.h"
#include "data/repositories/livekit_repository.h"
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/chat/chat_people.h"
#include "providers/room/meeting_clock.h"
#include "providers/room/meeting_recording_provider.h"
#include "providers/room/room_panels.h"
#include "providers/room/shared_media_provider.h"
#include "providers/room/waiting_room_provider.h"
#include "providers/websocket_keepalive_provider.h"
#include "providers/whiteboard/whiteboard_provider.h"
#include "services/reachability_service.h"
#include "support/device.h"
#include "ui/widgets/room/ended_recording_notice.h"

namespace app {
namespace {

using namespace std::chrono_literals;

constexpr const char* kMeeting = "stand-up";  // Ben's

// It answers "prepare" with the bare path, and any other method with a map that holds the path. No
// file is written, but the notices can name one.
Task<MethodReply> recorder(std::string method, Value) {
  const Value path = "/videos/meeting.mp4";
  co_return method == "prepare" ? path : Value(ValueMap{{"path", path}});
}

class CatchingUp : public ClientTest {
 public:
  static void act(const char* what, ValueMap how = {}) { server->act(what, std::move(how)); }
  static const RoomState& room() { return roomNotifierProvider()->state(); }
  static bool isConnected() { return webSocketNotifierProvider()->state().isConnected(); }
  static bool isRecording() { return localRecordingControllerProvider()->isActive(); }
  // The client has to have heard of the permission before it starts, hence the wait between the
  // two. A failed assertion leaves only this function, not the test that called it.
  static void record() {
    act("member/may-record");
    ASSERT_TRUE(waitFor([] { return meetingRecordingProvider(kMeeting)->state().control == RecordControl::local; }));
    ASSERT_TRUE(await(localRecordingControllerProvider()->start(kMeeting, "")));
  }
  /// A guest, on a device of his own.
  static void omarRecords(bool on) {
    // His requests go through a client of their own, so the client under test can learn of them
    // only from the server. The token's answer supplies both the chat token and the participant id
    // that the recording calls need.
    const LiveKitTokenRequest request{.participantName = "Omar", .guestParticipantId = "omar", .deviceId = "omar"};
    const ::Device device(server->api());
    const auto omar = await(LiveKitRepository(device.client).generateToken(kMeeting, request)).value();
    const MeetingPass pass{.meetingId = kMeeting, .chatToken = *omar.chatToken};
    // This is granted before stopping as well as before starting.
    act("member/may-record", {{"user", "Omar"}});
    MeetingRepository meetings(device.client);
    ASSERT_TRUE(await(on ? meetings.startLocalRecording(pass, *omar.participantId, "Omar")
                         : meetings.stopLocalRecording(pass, *omar.participantId)));
  }

 protected:
  void SetUp() override {
    // Without them, notices would take the place of others after a while.
    deviceListsProvider()->microphones->set(
        {{.kind = Device::Kind::microphone, .id = "microphone", .name = "Microphone", .elements = "nothing"}});
    deviceListsProvider()->speakers->set(
        {{.kind = Device::Kind::speaker, .id = "speaker", .name = "Speaker", .elements = "nothing"}});
    act("waiting-room", {{"seconds", 0}});
  }
  void join(const char* user = "anna") {
    signIn(user);
    openAt("/room/stand-up");
    // All that a join loads has to be there first. Otherwise a request of the join could use up a
    // failure that a test sets up for later, or bring the news that the test means to be missed.
    ASSERT_TRUE(waitFor([] {
      return room().participants.size() > 1 && isConnected() && localRecordingRoomProvider()->state().loaded &&
             !chatNotifierProvider(kMeeting)->state().loading;
    }));
  }
  void loseChannel() {
    // The time is far longer than a test waits, so the channel stays away until regainChannel() is
    // called.
    act("realtime/drop", {{"seconds", 600}});
    ASSERT_TRUE(waitFor([] { return !isConnected(); }));
  }
  void regainChannel() {
    act("realtime/drop", {{"user", "dan"}});  // who has no connection: the others may come again
    ASSERT_TRUE(waitFor(isConnected));
  }
  /// With a new token, and as somebody new to the others.
  void rejoin() {
    // The phase alone wouldn't do, as it may still say "connected" from before the loss. Only a
    // different room shows that the client has joined anew.
    const auto former = room().room;
    act("member/lose");
    ASSERT_TRUE(waitFor([&] { return room().phase == RoomState::Phase::connected && room().room != former; }));
  }

  const Subscription reachability_ =
      reachabilityServiceProvider.replace([] { return std::make_shared<ReachabilityService>(server->api()); });
  const Subscription recorder_ = hostServicesProvider()->handle("zunaro/local_recording", recorder);
};

/// Something that events tell: `set` makes it so or undoes that, and `holds` is what the client takes it to be.
struct Fact {
  // It becomes the end of the test's name, so it has to be unique and made of letters, digits or
  // underscores.
  const char* name;
  // "On" is the state that differs from how a meeting begins, which may be a prohibition: for
  // ChatPermission it means that no one may write.
  void (*set)(bool on);
  // It looks only at the client's own state, never at the server's.
  bool (*holds)();
  const char* call = nullptr;  // by which it is asked for; it fails at first
  // Patterns for the notices that go with each change, where null means that none is checked.
  const char *toldOn = nullptr, *toldOff = nullptr;
  // Who signs in, as some facts are told only to certain people: those who wait are looked for as
  // Ben, whose meeting it is.
  const char* user = "anna";
};
// GoogleTest finds this by the type of its argument, and PrintToStringParamName() makes the test
// names with it.
void PrintTo(const Fact& fact, std::ostream* out) { *out << fact.name; }

using Room = CatchingUp;
const Fact kFacts[] = {
    {"ChatPermission", [](bool on) { Room::act("meeting/chat", {{"permission", on ? "NO_ONE" : "EVERYONE"}}); },
     [] { return !chatPeopleProvider(kMeeting)->state().mayWriteTo(""); }, "GET /meetings/{m}"},
    {"WhatPeopleMaySend", [](bool on) { Room::act("meeting/policy", {{"participantScreenShareOn", !on}}); },
     [] {
       // Details that haven't been loaded count as "not so", which keeps waitFor() trying.
       const auto& meeting = meetingDetailsNotifierProvider(kMeeting)->state().meeting;
       return meeting && !meeting->participantScreenShareOn;
     }},
    {"WhoRecords", Room::omarRecords, [] { return meetingRecordingProvider(kMeeting)->state().isAnyActive(); },
     "GET /meetings/{m}/local-recording", "Omar is recording this meeting on their device", "Omar stopped recording"},
    {"WhoMayRecord", [](bool on) { Room::act("member/may-record", {{"on", on}}); },
     [] { return meetingRecordingProvider(kMeeting)->state().control == RecordControl::local; }, nullptr,
     "The host allowed you to record*", "The host removed your permission to record"},
    {"CoHost", [](bool on) { Room::act("member/co-host", {{"on", on}}); },
     [] {  // the media server tells it, too, and later
       // Both have to agree before the role counts as given, while a "no" from either is enough
       // for it to count as taken. Dereferencing self() relies on join() having finished.
       return isCoHost(*Room::room().self()) && isEffectiveHost(Room::room(), coHostProvider()->state());
     },
     nullptr, "You are now a co-host", "Your co-host role was removed"},
    {"WhoWaits", [](bool on) { Room::act(on ? "waiting-room/knock" : "waiting-room/decide"); },
     [] { return !waitingRoomParticipantsNotifierProvider(kMeeting)->state().empty(); },
     "GET /meetings/{m}/waiting-room", "Noor Aziz entered the waiting room", nullptr, "ben"},
    {"SharedVideo", [](bool on) { Room::act("video", {{"video", on ? "film" : "none"}}); },
     [] { return sharedMediaNotifierProvider(kMeeting)->state().session.has_value(); }},
    {"Whiteboard", [](bool on) { Room::act("whiteboard", {{"on", on}}); },
     [] { return whiteboardNotifierProvider(kMeeting)->state().isOpen(); }},
};

class Missed : public CatchingUp, public testing::WithParamInterface<Fact> {};

// Each fact is first changed with the channel open, then twice while it is away. As the client
// can't hear the last two, it has to find them out by asking once it is connected again.
TEST_P(Missed, IsKnownOnceTheChannelIsBack) {
  const Fact& fact = GetParam();
  join(fact.user);
  const auto comesToBe = [&](bool on) {
    // The state is checked before the notice, and `on` is printed to tell which of the changes
    // failed.
    const char* told = on ? fact.toldOn : fact.toldOff;
    EXPECT_TRUE(waitFor([&] { return fact.holds() == on; })) << on;
    EXPECT_TRUE(!told || reads(told)) << told;
  };
  fact.set(true);  // this one is heard
  comesToBe(true);
  // It starts with false because the fact holds by now, so that each round is a real change.
  for (const bool on : {false, true}) {
    loseChannel();
    fact.set(on);
    // This has to be in place before the channel returns, to meet the first requests after it. For
    // WhoRecords, two requests for the recordings get a 503, and the client knows of Omar only if
    // it asks a third time.
    if (fact.call && on) act("rest/fail", {{"call", fact.call}, {"status", 503}, {"times", 2}});
    regainChannel();
    comesToBe(on);
  }
}
INSTANTIATE_TEST_SUITE_P(CatchingUp, Missed, testing::ValuesIn(kFacts), testing::PrintToStringParamName());

TEST_F(CatchingUp, AJoinAsksOnceForEachThing) {
  using Clock = std::chrono::steady_clock;
  const auto open = webSocketKeepAliveProvider();  // the join opens the channel anew
  // When the present gap in the connection was first noticed, or empty while there is none.
  std::optional<Clock::time_point> closed;
  Clock::duration longest{};
  // The first state that is heard starts the measurement, and later ones don't move it. On
  // connecting, exchange() hands out the start and empties it, so a further gap is measured by
  // itself and the longest one remains.
  const auto listening = webSocketNotifierProvider()->listen([&](const WebSocketState& now) {
    if (!closed) closed = Clock::now();
    if (now.isConnected()) longest = std::max(longest, Clock::now() - *std::exchange(closed, {}));
  });
  join("ben");
  // Needless requests would come after the join, so they get time to show up before anything is
  // counted.
  letPass(1500ms);
  // A channel that takes about a second or more, as on a busy machine, isn't waited for, and all is asked again.
  const int again = longest > 900ms;
  const auto isAsked = [&](const std::string& call, int times) {
    const int asked = server->count("GET /meetings/{m}" + call);
    // After a quick connection "/chat" has to be asked for exactly once; after a slow one, once or
    // twice. Three times fails either way.
    EXPECT_TRUE(asked == times || asked == times + again) << call << ": " << asked;
  };
  for (const char* call : {"/chat", "/local-recording", "/waiting-room"}) isAsked(call, 1);
  isAsked("", 2);  // the header has them from the start
}

TEST_F(CatchingUp, AJoinLoadsAlsoWhereTheChannelNeverOpens) {
  // This comes before signing in, so that no connection is made at all. join() can't be used here,
  // as it waits for one.
  act("realtime/drop", {{"seconds", 600}});
  signIn();
  openAt("/room/stand-up");
  EXPECT_TRUE(waitFor(
      [] { return localRecordingRoomProvider()->state().loaded && !chatNotifierProvider(kMeeting)->state().loading; }));
  EXPECT_FALSE(isConnected());
}

TEST_F(CatchingUp, AsksAgainForDetailsThatFailedAtTheJoin) {
  // The failures outlast the join's first attempts, so the details can only come from asking again
  // later.
  act("rest/fail", {{"call", "GET /meetings/{m}"}, {"status", 503}, {"times", 4}});
  join("ben");
  ASSERT_TRUE(waitFor([] { return meetingDetailsNotifierProvider(kMeeting)->state().isStarted(); }));
  // The entry among the recent meetings needs the title, which comes with the late details.
  EXPECT_EQ(storageServiceProvider()->getRecentMeetings().at(0).title, "Stand-up");
  click("leave");
  // Ben is offered this as the meeting's host, which the client also has to know by now.
  EXPECT_TRUE(reads("End Meeting for All"));
}

TEST_F(CatchingUp, ARecordingEndsWithThePermissionThatWasTakenMeanwhile) {
  join();
  // It has to exist before the recording ends, or nothing would show the notice that is read
  // below.
  const EndedRecordingNotice notice(window);
  record();
  loseChannel();
  // The channel is away, so the recording can't be ended by the event itself, only by what the
  // client finds out afterwards.
  act("member/may-record", {{"on", false}});
  regainChannel();
  EXPECT_TRUE(waitFor([] { return !isRecording(); }));
  EXPECT_TRUE(reads("Recording saved: /videos/meeting.mp4"));
}

TEST_F(CatchingUp, ARecordingGoesOnOnlyIfTheOthersAreToldOfItAgain) {
  constexpr const char* kAnnouncing = "POST /meetings/{m}/local-recording/start";
  join();
  const EndedRecordingNotice notice(window);
  record();
  act("rest/fail", {{"call", kAnnouncing}, {"status", 503}});
  rejoin();
  // The three are the announcement when recording began, the one after the rejoin that got a 503,
  // and its repetition, which succeeds.
  EXPECT_TRUE(waitFor(
      [] { return server->count(kAnnouncing) == 3 && localRecordingRoomProvider()->state().anyoneRecording(); }));
  EXPECT_TRUE(isRecording());

  // A single 403 has to end the recording, being a refusal. A 503 is worth repeating, as shown
  // above, so it has to keep coming until the client gives up.
  for (const auto& [status, times] : {std::pair(403, 1), std::pair(503, 100)}) {
    // In the first round the recording from above still runs, and start() has to succeed then too.
    record();
    act("rest/fail", {{"call", kAnnouncing}, {"status", status}, {"times", times}});
    rejoin();
    EXPECT_TRUE(waitFor([] { return !isRecording(); })) << status;
    // The asterisk lets one label hold both sentences with anything between them.
    EXPECT_TRUE(reads("The recording was stopped*Recording saved: /videos/meeting.mp4")) << status;
  }
}

TEST_F(CatchingUp, TheEndOfARecordingIsToldUntilTheOthersKnow) {
  // This hides the fixture's method of the same name: it asks what the room is told of recordings,
  // not what is on screen.
  const auto isShown = [] { return localRecordingRoomProvider()->state().anyoneRecording(); };
  join();
  record();
  ASSERT_TRUE(waitFor(isShown));
  // The first three attempts to tell the others fail. stop() has to succeed nonetheless, and the
  // recording vanishes for the room only when a later attempt gets through.
  act("rest/fail", {{"call", "POST /meetings/{m}/local-recording/stop"}, {"status", 503}, {"times", 3}});
  ASSERT_TRUE(await(localRecordingControllerProvider()->stop()));
  EXPECT_TRUE(waitFor([&] { return !isShown(); }));
}

TEST_F(CatchingUp, TakesARefusalForAnAnswerUntilTheNextConnection) {
  constexpr const char* kAsking = "GET /meetings/{m}/local-recording";
  join();
  loseChannel();
  // Counts are compared with this one, because the join has asked already. If it is 1, the return
  // brings it to 2, where it has to stay until the next connection makes it 3.
  const auto before = server->count(kAsking);
  act("rest/fail", {{"call", kAsking}, {"status", 403}, {"times", 100}});
  regainChannel();
  ASSERT_TRUE(waitFor([&] { return server->count(kAsking) > before; }));
  // Here the wait is meant to run out: two seconds without another request show that the refusal
  // isn't retried.
  EXPECT_FALSE(waitFor([&] { return server->count(kAsking) > before + 1; }, 2s));
  loseChannel();
  regainChannel();
  EXPECT_TRUE(waitFor([&] { return server->count(kAsking) > before + 1; }));
}

TEST_F(CatchingUp, WordsThatMayNotBeSentStayHere) {
  join();
  const auto chat = chatNotifierProvider(kMeeting);
  const auto say = [&](const char* text) { chat->write(text), chat->submit(); };
  // The quotation mark at the end belongs to the search, so that longer destinations with the same
  // beginning don't count.
  const auto framesSent = [] { return toJsonText(server->look("realtime")).contains("/app/meeting/stand-up/chat\""); };
  loseChannel();
  act("meeting/chat", {{"permission", "NO_ONE"}});
  // The client can't know of the new permission yet, so it takes the message and only later finds
  // that it may not send it.
  say("Too late");
  regainChannel();
  EXPECT_TRUE(waitFor([&] { return chatPeopleProvider(kMeeting)->state().permission == "NO_ONE"; }));
  roomPanelsProvider(kMeeting)->open(RoomPanel::chat);
  EXPECT_TRUE(reads("Not sent. The host has turned off chat for participants."));
  EXPECT_FALSE(isShown("Sending…"));
  // The notice alone wouldn't prove that the words stayed here, so the server's record of the
  // channel is searched too.
  EXPECT_FALSE(framesSent());

  loseChannel();
  act("meeting/chat", {{"permission", "EVERYONE"}});
  regainChannel();
  EXPECT_TRUE(waitFor([&] { return chatPeopleProvider(kMeeting)->state().permission == "EVERYONE"; }));
  say("In time");
  // The id tells a message that was sent from one that wasn't.
  ASSERT_TRUE(waitFor([&] { return chat->state().messages.back()->id.has_value(); }));
  EXPECT_EQ(chat->state().messages.back()->content, "In time");
  const auto& messages = chat->state().messages;
  // Permission to write again must not send the old message after all. It stays in the list, still
  // without an id.
  const auto late = std::ranges::find(messages, "Too late", &ChatMessageModel::content);
  ASSERT_NE(late, messages.end());
  EXPECT_FALSE((*late)->id);
}

TEST_F(CatchingUp, AHandGoesWithItsOwnerAndStaysUpThroughALoss) {
  join();
  const auto hands = raisedHandsProvider();
  // A copy, since the room is replaced by the rejoin. The hand is looked for under the same
  // identity afterwards.
  const std::string me = room().self()->identity;
  act("member/hand", {{"user", "Mira Holm"}});
  ASSERT_TRUE(waitFor([&] { return hands->state().size() == 1; }));
  act("member/remove", {{"user", "Mira Holm"}});
  EXPECT_TRUE(waitFor([&] { return hands->state().empty(); }));

  loseChannel();
  // Without the channel nobody would hear of the hand, so the client has to say so and leave it
  // down, rather than show it raised to its owner alone.
  click("react");
  click("raise-hand");
  EXPECT_TRUE(reads("Connecting to realtime channel..."));
  EXPECT_FALSE(localHandRaisedProvider()->state());
  regainChannel();

  int raised = 0, lowered = 0;  // as the others hear it
  // The result has to be kept, as the subscription is bound to it. The counters are declared
  // before it because the callback refers to them.
  const auto heard = webSocketNotifierProvider()->subscribe("/topic/meeting/stand-up/participants", [&](auto& frame) {
    raised += frame.body.contains("HAND_RAISED"), lowered += frame.body.contains("HAND_LOWERED");
  });
  ASSERT_TRUE(raiseHand(true));
  ASSERT_TRUE(waitFor([&] { return raised > 0; }));
  // Newcomers haven't heard the first announcement, so it has to be made again for them.
  act("meeting/people");  // somebody comes late
  ASSERT_TRUE(waitFor([&] { return raised > 1; }));
  // Taken just before the rejoin, so that only an announcement made after it counts.
  const int before = raised;
  rejoin();
  EXPECT_TRUE(waitFor([&] { return raised > before && hands->state().contains(me); }));
  click("leave");
  EXPECT_TRUE(waitFor([&] { return lowered == 1; }));
}

TEST_F(CatchingUp, NobodyComesBackIntoTheNextSession) {
  const ValueMap weekly{{"meeting", "weekly"}};
  act("meeting/start", weekly);
  signIn("anna");
  openAt("/room/weekly");
  ASSERT_TRUE(waitFor([] { return room().self() && meetingDetailsNotifierProvider("weekly")->state().isStarted(); }));
  // With the channel gone and the service silent, the client hears neither of the end nor of the
  // new start. When answers come again the meeting is running, so that alone must not let the
  // client back in.
  loseChannel();
  act("rest/silence", {{"seconds", 3}});
  // The order matters: the connection is lost in the old session, which then ends before the next
  // one begins.
  for (const char* what : {"member/lose", "meeting/end", "meeting/start"}) act(what, weekly);
  // The client may first try to come back for a while, hence the longer wait.
  EXPECT_TRUE(waitFor([] { return room().phase == RoomState::Phase::disconnected; }, 30s));
  EXPECT_TRUE(reads(texts.room_meetingEndedByHostSnack));
}

TEST_F(CatchingUp, KnowsAfterARejoinWhenTheMeetingEnds) {
  join();
  const auto clock = meetingClockProvider(kMeeting);
  // 600 seconds have to give the clock a time, and 0 has to take it away again, so the second
  // round begins with a value that is out of date.
  for (const int seconds : {600, 0}) {
    loseChannel();
    act("meeting/end-after", {{"seconds", seconds}});
    regainChannel();
    rejoin();
    EXPECT_TRUE(waitFor([&] { return clock->state().secondsLeft.has_value() == (seconds > 0); })) << seconds;
  }
}

}  // namespace
}  // namespace app
