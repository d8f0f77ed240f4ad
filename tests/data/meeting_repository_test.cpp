// Everything that the practice server offers of meetings, through the client's own data access: so
// names and types are known to fit, and refusals to arrive as what they are.
#include "data/repositories/meeting_repository.h"

#include "data/models/plan_models.h"
#include "data/repositories/livekit_repository.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// One server serves the whole suite because it is costly to share state by hand: whatever a test
// plans, locks or deletes on it is wiped by the reset before the next test. So tests may change
// the built-in meetings freely, but must not rely on what an earlier test left behind.
class MeetingAccess : public testing::Test {
 public:
  static void SetUpTestSuite() { server = std::make_unique<PracticeServer>(); }
  static void TearDownTestSuite() { server.reset(); }
  void SetUp() override { server->act("reset"); }
  static inline std::unique_ptr<PracticeServer> server;
};

// One person at one device, talking to the suite's server. Both repositories use the client
// inherited from Device, which is constructed before them as part of the base. Two callers in one
// test are therefore two separate clients, and can be signed in as different users or not at all.
struct Caller : Device {
  // Without a name the caller stays signed out, which is how the tests get a guest. The server
  // pointer is dereferenced here, so a Caller can only be made while the suite is set up.
  explicit Caller(const char* user = nullptr) : Device(MeetingAccess::server->api()) {
    if (user) signIn(user);
  }
  MeetingRepository meetings{client};
  LiveKitRepository livekit{client};

  /// The code of the refusal of a media token.
  std::string refusal(const char* meeting, LiveKitTokenRequest request = {}) {
    // Success is turned into a word of its own, so that one comparison covers both outcomes and a
    // failing test prints the code that came instead.
    const auto token = await(livekit.generateToken(meeting, std::move(request)));
    return token ? "let in" : token.error().code;
  }
};

TEST_F(MeetingAccess, TellsWhyNobodyIsLetIn) {
  Caller guest;
  const auto asGuest = [](const char* id, const char* passcode) {
    return LiveKitTokenRequest{.meetingPassword = passcode, .guestParticipantId = id};
  };
  // The same meeting is asked for twice: a signed-out caller is refused without a guest id and let
  // in with one. The cases after it all carry an id, so that each reaches the obstacle of its own
  // meeting.
  EXPECT_EQ(guest.refusal("stand-up"), "authentication_required");
  EXPECT_EQ(guest.refusal("stand-up", asGuest("1", "")), "let in");
  EXPECT_EQ(guest.refusal("budget", asGuest("1", "1")), "passcode_required");
  EXPECT_EQ(guest.refusal("budget", asGuest("1", "246810")), "let in");
  EXPECT_EQ(guest.refusal("interview", asGuest("1", "")), "waiting_room_required");
  EXPECT_EQ(guest.refusal("weekly", asGuest("1", "")), "not_in_schedule");
  EXPECT_EQ(guest.refusal("design-review", asGuest("1", "")), "meeting_not_started");

  EXPECT_EQ(await(guest.livekit.verifyPasscode("budget", "246810")), PasscodeCheck::ok);
  EXPECT_EQ(await(guest.livekit.verifyPasscode("budget", "1")), PasscodeCheck::incorrect);
  // The wrong try above and these four make five, and the check that follows them is answered with
  // lockedOut instead of incorrect. The results in between are dropped, as only the last one
  // matters here.
  for (int i = 0; i < 4; ++i) await(guest.livekit.verifyPasscode("budget", "1"));
  EXPECT_EQ(await(guest.livekit.verifyPasscode("budget", "1")), PasscodeCheck::lockedOut);
  // The lockout reaches media tokens as well: the request that gave passcode_required further up
  // now gives passcode_locked_out. That is why the lockout has to come after the cases that expect
  // other answers from this meeting.
  EXPECT_EQ(guest.refusal("budget", asGuest("1", "1")), "passcode_locked_out");
  // A new device asking about another meeting gets ok for the very passcode that has just been
  // locked out, so the lockout does not follow the passcode itself.
  EXPECT_EQ(await(Caller().livekit.verifyPasscode("nowhere", "1")), PasscodeCheck::ok);
}

TEST_F(MeetingAccess, HandsOnWhatBelongsToARefusal) {
  Caller anna("anna");
  // Tells the server how to answer the token call, then makes that call. The map is taken by value
  // because the name of the call is added to it. The failure is set again for each case, so none
  // depends on how long an earlier one lasts.
  const auto refusal = [&](ValueMap answer) {
    answer["call"] = "POST /meetings/{m}/livekit/token";
    server->act("rest/fail", answer);
    return await(anna.livekit.generateToken("stand-up", {})).error();
  };
  const auto elsewhere = refusal({{"status", 409}, {"message", "already_joined"}, {"deviceLabel", "android"}});
  EXPECT_EQ(elsewhere.code, "already_joined");
  // What the server leaves out is filled in: joinedAt was not sent and arrives as an empty text.
  // In the next case deviceLabel is missing and reads "unknown", so a reader of this refusal finds
  // both fields present.
  EXPECT_EQ(elsewhere.fields, Value(ValueMap{{"deviceLabel", "android"}, {"joinedAt", ""}}));
  EXPECT_EQ(*refusal({{"status", 409}, {"message", "already_joined"}}).fields.get<std::string>("deviceLabel"),
            "unknown");

  const auto full =
      refusal({{"status", 402}, {"message", "Full"}, {"metricKey", "meeting.participants.max"}, {"limit", 3}});
  EXPECT_EQ(full.code, "plan_limit");
  // The answer gives a limit of 3 but no requested amount, which is then -1, so -1 means that none
  // was stated. The extra parentheses are needed because the macro would otherwise split the
  // braces at their commas.
  EXPECT_EQ(
      PlanLimitRefusal::from(full),
      (PlanLimitRefusal{.metricKey = "meeting.participants.max", .limit = 3, .requested = -1, .message = "Full"}));

  // says is what the server sends, while code and message are what the client makes of it.
  struct Case {
    int status;
    const char *says, *code, *message;
  };
  // A text that is known as a code is kept as both code and message. The sentence about the room
  // keeps its wording but gets the code meeting_not_started, and other sentences get no code. For
  // 401 and 502 the server's "No" is replaced by a wording that depends on the status.
  for (const auto& [status, says, code, message] : {
           Case{409, "meeting_link_expired", "meeting_link_expired", "meeting_link_expired"},
           Case{409, "The room has not been created yet", "meeting_not_started", "The room has not been created yet"},
           Case{409, "Something else", "", "Something else"},
           Case{403, "No", "", "No"},
           Case{403, "removed_from_meeting_by_host", "removed_from_meeting_by_host", "removed_from_meeting_by_host"},
           Case{429, "Slow down", "", "Slow down"},
           Case{401, "No", "", "You are not authorized. Please log in again."},
           Case{502, "No", "", "Server error. Please try again later."},
       }) {
    const auto failure = refusal({{"status", status}, {"message", says}});
    EXPECT_EQ(failure.code, code) << says;
    EXPECT_EQ(failure.message, message);
  }
}

TEST_F(MeetingAccess, PlansAndHoldsAMeeting) {
  Caller anna("anna"), ben("ben"), guest;
  // Rounded up to a whole minute, so that the half second added below is the only part that can
  // get lost. At 10:00:20 start is 11:01:00, the request says 11:01:00.5, and 11:01:00 has to come
  // back.
  const Time start = std::chrono::ceil<std::chrono::minutes>(std::chrono::system_clock::now()) + 1h;
  const auto planned = await(anna.meetings.createMeeting({.title = "Café",
                                                          .scheduledStartTime = start + 500ms,
                                                          .scheduledEndTime = start + 30min,
                                                          .isPasswordProtected = true,
                                                          .meetingPassword = "1234"}));
  ASSERT_TRUE(planned) << planned.error().message;
  EXPECT_EQ(planned->scheduledStartTime, start);
  EXPECT_EQ(planned->meetingPassword, "1234");
  const auto id = planned->meetingUuid;

  const auto listed = await(anna.meetings.getMeetings()).value();
  // The list runs from the latest start to the earliest.
  EXPECT_TRUE(std::ranges::is_sorted(listed, std::greater(), &MeetingModel::scheduledStartTime));
  // Counting, rather than finding, also catches a meeting that is listed twice, for instance once
  // as host and once as guest.
  const auto times = [&](const std::string& id) { return std::ranges::count(listed, id, &MeetingModel::meetingUuid); };
  EXPECT_EQ(times(id), 1);
  EXPECT_EQ(times("stand-up"), 1);  // as a guest of ben's

  const auto seenByBen = await(ben.meetings.getMeetingById(id)).value();
  EXPECT_EQ(seenByBen.title, "Café");
  // Ben may look at the meeting but does not get the passcode, which anna as its host got back
  // above.
  EXPECT_EQ(seenByBen.meetingPassword, std::nullopt);
  EXPECT_EQ(await(ben.meetings.getParticipants(id)), std::vector<ParticipantResponse>());
  // The id has to be found in spite of the blank before the link and the query behind it.
  EXPECT_EQ(await(guest.meetings.validateMeetingLink(" https://example.org/join/" + id + "?pwd=x"))->meetingUuid, id);
  EXPECT_EQ(await(ben.meetings.startMeeting(id)).error().status, 403);

  // From here on the order is the test: each step changes what the guest is told. While the
  // meeting runs, nothing stands in the way and there is no reason to report; once stopped it is
  // LINK_EXPIRED, and once deleted NOT_FOUND. The list of participants, empty before, now begins
  // with the host.
  EXPECT_EQ(await(anna.meetings.startMeeting(id))->meetingStatus, MeetingStatus::started);
  EXPECT_EQ(await(anna.meetings.getParticipants(id))->front().participantRole, ParticipantRole::host);
  EXPECT_EQ(await(guest.meetings.checkJoinability(id)), std::nullopt);
  EXPECT_EQ(await(anna.meetings.stopMeeting(id))->meetingStatus, MeetingStatus::ended);
  EXPECT_EQ(await(guest.meetings.checkJoinability(id)), "LINK_EXPIRED");
  EXPECT_TRUE(await(anna.meetings.deleteMeeting(id)));
  EXPECT_EQ(await(guest.meetings.checkJoinability(id)), "NOT_FOUND");
  EXPECT_EQ(await(guest.meetings.validateJoinToken(id)).error().message, "Meeting not found.");
  const auto room = await(anna.meetings.startPersonalMeeting());
  EXPECT_TRUE(room->isPersonal);
  EXPECT_TRUE(await(anna.meetings.stopMeeting(room->meetingUuid)));
}

TEST_F(MeetingAccess, ChangesThePlanAndInvitesPeople) {
  Caller anna("anna"), ben("ben");
  const auto meeting = await(anna.meetings.getMeetingById("design-review")).value();
  const auto changed = await(anna.meetings.updateMeeting(
      "design-review",
      {.title = "Review", .scheduledEndTime = meeting.scheduledEndTime + 30min, .dialInEnabled = true}));
  ASSERT_TRUE(changed) << changed.error().message;
  EXPECT_EQ(changed->title, "Review");
  // The start was not part of the update, so it has to stay. With only the end moved by half an
  // hour, the duration, counted in minutes, grows by 30.
  EXPECT_EQ(changed->scheduledStartTime, meeting.scheduledStartTime);
  EXPECT_EQ(changed->scheduledDuration(), meeting.scheduledDuration() + 30);
  EXPECT_NE(await(anna.meetings.regenerateDialInPin("design-review"))->dialInPin, changed->dialInPin);
  EXPECT_EQ(await(ben.meetings.updateMeeting("design-review", {.title = "Mine"})).error().status, 403);
  // An update has to carry a title even if nothing else changes.
  EXPECT_EQ(await(anna.meetings.updateMeeting("design-review", {})).error().message, "Give the meeting a title.");

  EXPECT_EQ(await(anna.meetings.sendInvitations("design-review", {"zoe@example.com"})), "Invitation sent");
  EXPECT_EQ(await(anna.meetings.sendInvitations("design-review", {"zoe"})).error().status, 422);
  const auto invited = await(anna.meetings.getParticipants("design-review")).value();
  // The invited address is still the last entry, so the refused "zoe" has left nothing behind it.
  // Its id is then used to remove it, and the list shrinks by exactly one.
  EXPECT_EQ(invited.back().participantEmail, "zoe@example.com");
  EXPECT_TRUE(await(anna.meetings.removeParticipant("design-review", invited.back().id)));
  EXPECT_EQ(await(anna.meetings.getParticipants("design-review"))->size(), invited.size() - 1);

  const auto moved = await(anna.meetings.changePersonalMeetingId("4711471147114711"));
  ASSERT_TRUE(moved) << moved.error().message;
  EXPECT_TRUE(moved->isPersonal);
  EXPECT_EQ(await(anna.meetings.getMeetingById("4711471147114711"))->hostUsername, "anna");
  // Ben can only be refused because anna took the id first.
  EXPECT_EQ(await(ben.meetings.changePersonalMeetingId("4711471147114711")).error().message, "This id is taken.");
}

TEST_F(MeetingAccess, LetsPeopleInFromTheWaitingRoom) {
  Caller ben("ben"), guest;
  server->act("waiting-room", {{"seconds", 0}});
  const auto host = await(ben.livekit.generateToken("interview", {})).value();
  // The calls about the waiting room take the meeting together with the chat token from the host's
  // media token, so that token has to be fetched first.
  const MeetingPass pass{"interview", host.chatToken.value()};

  EXPECT_EQ(await(guest.meetings.getJoinReadiness("interview", "7"))->readiness, "WAITING");
  EXPECT_EQ(await(guest.meetings.requestWaitingRoomEntry("interview", "Zoë", "7")), "WAITING");
  const auto waiting = await(Caller().meetings.getWaitingRoomList(pass)).value();  // the chat token is enough
  ASSERT_EQ(waiting.size(), 1u);
  EXPECT_EQ(waiting[0].participantName, "Zoë");
  // Guests ask with their bare id, here "7", but the host's calls name them by a key with "g:" in
  // front. Admitting therefore takes "g:7", and the guest goes on asking about "7".
  EXPECT_EQ(waiting[0].participantKey, "g:7");
  EXPECT_TRUE(await(ben.meetings.admitWaitingParticipant(pass, "g:7")));
  EXPECT_EQ(await(guest.meetings.getJoinReadiness("interview", "7"))->readiness, "READY");

  await(guest.meetings.requestWaitingRoomEntry("interview", "Max", "8"));
  await(guest.meetings.leaveWaitingRoom("interview", "8"));
  // Empty for two reasons: guest 7 has been admitted and guest 8 has left.
  EXPECT_TRUE(await(ben.meetings.getWaitingRoomList(pass))->empty());
  // Guest 9 never asked to come in. Denying works all the same, and is what the guest then finds
  // on asking.
  EXPECT_TRUE(await(ben.meetings.denyWaitingParticipant(pass, "g:9")));
  EXPECT_EQ(await(guest.meetings.getJoinReadiness("interview", "9"))->readiness, "DENIED");
}

TEST_F(MeetingAccess, TellsWhoRecordsLocally) {
  Caller ben("ben");
  const auto token = await(ben.livekit.generateToken("stand-up", {})).value();
  const MeetingPass pass{"stand-up", token.chatToken.value()};
  ASSERT_TRUE(await(ben.meetings.startLocalRecording(pass, *token.participantId, "Ben")));
  // The recorder is known by the participant id from the media token, and the same id has to be
  // given to stop. The whole list is compared, so nobody else may be in it.
  EXPECT_EQ(await(ben.meetings.localRecordingState(pass))->recording,
            (std::vector<MeetingMember>{{.livekitIdentity = *token.participantId, .displayName = "Ben"}}));
  EXPECT_TRUE(await(ben.meetings.stopLocalRecording(pass, *token.participantId)));
  EXPECT_TRUE(await(ben.meetings.localRecordingState(pass))->recording.empty());
}

TEST(Refusal, SaysWhatTheServerSaysOrWhatTheStatusMeans) {
  struct Case {
    int status;
    Value body;
    const char* message;
  };
  for (const auto& [status, body, message] : {
           Case{400, {}, "Invalid request. Please check your input."},
           Case{403, ValueMap{{"error", "why"}}, "why"},
           Case{404, "<html>not here</html>", "Meeting not found."},
           Case{404, ValueMap{{"message", ""}}, "Meeting not found."},
           Case{409, "a text", "a text"},
           Case{402, ValueMap{{"metricKey", ""}}, "Not included in your plan."},
           Case{422, ValueMap{{"details", "which"}}, "which"},
           Case{418, {}, "Failed"},
           Case{0, {}, "No internet connection"},
       }) {
    // Each case carries the same message of its own, which only the one with status 0 may keep.
    // Elsewhere the wording comes from the body if it has a usable text, else from the status, and
    // for 418, which has no wording, from the caller's "Failed". The HTML page counts as no usable
    // text.
    const ApiException failure{.message = "No internet connection", .status = status, .fields = body};
    EXPECT_EQ(worded(failure, {"Failed"}).message, message);
    EXPECT_EQ(worded(failure, {"Failed"}).code, "");
  }
}

TEST(Refusal, IsInTheLanguageOfTheInterface) {
  const auto says = [](int status, const RefusalTexts& words) { return worded({.status = status}, words).message; };
  // The locale is shared by the whole process. It is set back at the end because other tests
  // compare English wording.
  setLocale("fr");
  EXPECT_EQ(says(504, {"Failed"}), "");  // the place where it failed knows more
  // The same status now gives a text, because isTranslated vouches that the caller's words are in
  // the language of the interface.
  EXPECT_EQ(says(504, {.failed = texts.meeting_createFailed, .isTranslated = true}), texts.meeting_createFailed);
  EXPECT_EQ(says(422, {"Failed"}), texts.failure_invalid);
  // The caller's own English words for a forbidden action give way to the translated text.
  EXPECT_EQ(says(403, {.failed = "Failed", .forbidden = "Access denied."}), texts.failure_forbidden);
  setLocale("en");
}

}  // namespace
}  // namespace app
