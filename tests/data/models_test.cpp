/*
 * Checks what the data models make of JSON and what they work out from their own fields, without a
 * server. Text goes through parseJson and then a record's fromJson, by way of the two helpers read
 * and reads. Results are mostly compared as whole records, so a field that a test does not mention
 * has to hold its default. Where time matters it is passed in, so no result depends on the clock.
 * The tests share no state that changes and can run in any order.
 */
#include <gtest/gtest.h>

#include "core/utils/json.h"
#include "data/models/billing_models.h"
#include "data/models/chat_models.h"
#include "data/models/contact_model.h"
#include "data/models/meeting_model.h"
#include "data/models/meeting_requests.h"
#include "data/models/plan_models.h"
#include "data/models/report_models.h"
#include "data/models/session_models.h"
#include "data/models/shared_media_session.h"
#include "data/models/user_settings.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// The text has to be valid JSON, as its value is taken at once. A failure in the result is
// therefore the record's own refusal and not a slip in the test's text.
template <class Record>
Result<Record> read(const char* json) {
  return Record::fromJson(parseJson(json).value());
}
// For the cases where only acceptance counts. A template argument has to be given, since nothing
// in the call tells which record is meant.
template <class Record>
bool reads(const char* json) {
  return read<Record>(json).has_value();
}

// Left without its closing brace on purpose: each test appends further fields and the brace. By
// itself it does not parse.
constexpr const char* kMeeting =
    R"({"id": 7, "meetingUuid": "m", "title": "T", "hostUserId": 3, "hostUsername": "anna", "meetingStatus": "STARTED")";

TEST(Meeting, ReadsWithWhatEveryMeetingHas) {
  // The end time is a number where a text belongs. That does not cost the whole meeting: the field
  // just keeps its default, as the comparison with Time() shows.
  const auto meeting = read<MeetingModel>((std::string(kMeeting) + R"(, "scheduledEndTime": 12})").c_str()).value();
  EXPECT_EQ(meeting, (MeetingModel{.id = 7,
                                   .meetingUuid = "m",
                                   .title = "T",
                                   .hostUserId = 3,
                                   .hostUsername = "anna",
                                   .meetingStatus = MeetingStatus::started}));
  EXPECT_EQ(meeting.scheduledEndTime, Time());
  EXPECT_TRUE(meeting.allowParticipantRename && meeting.hostVideoOn);
  EXPECT_EQ(MeetingModel::fromJson(meeting.toJson()), meeting);
  // Participants are read strictly by contrast: one entry with nothing but an id makes the whole
  // meeting unreadable.
  EXPECT_FALSE(reads<MeetingModel>((std::string(kMeeting) + R"(, "participants": [{"id": 1}]})").c_str()));
}

TEST(Meeting, IsListedWhereItBelongs) {
  const Time now = parseServerTime("2026-03-01T10:00:00").value();
  struct Case {
    const char* what;
    MeetingModel meeting;
    bool isExpired, isPast, isPastForListing;
  };
  // One second on either side of now, so that the cases test the comparison itself and not some
  // margin.
  const auto before = now - 1s, later = now + 1s;
  using enum MeetingStatus;
  // The three answers part in two places. Ended and cancelled meetings are past but not expired,
  // as their time is not up. A meeting that runs beyond its end is neither expired nor past, yet
  // is listed among the past ones.
  for (const auto& [what, meeting, isExpired, isPast, isPastForListing] : {
           Case{"just over", {.scheduledEndTime = before, .meetingStatus = scheduled}, true, true, true},
           Case{"nearly over", {.scheduledEndTime = later, .meetingStatus = scheduled}, false, false, false},
           Case{"running late", {.scheduledEndTime = before, .meetingStatus = started}, false, false, true},
           Case{"ended early", {.scheduledEndTime = later, .meetingStatus = ended}, false, true, true},
           Case{"cancelled", {.scheduledEndTime = later, .meetingStatus = cancelled}, false, true, true},
           Case{
               "room", {.scheduledEndTime = before, .noFixedTime = true, .isRecurringRoom = true}, false, false, false},
           Case{"series",
                {.scheduledEndTime = before, .isRecurringRoom = true, .nextOccurrence = later},
                false,
                false,
                false},
           Case{
               "series in use",
               {.scheduledEndTime = before, .meetingStatus = started, .isRecurringRoom = true, .nextOccurrence = later},
               false,
               false,
               false},
           Case{"series that is over", {.scheduledEndTime = before, .isRecurringRoom = true}, true, true, true},
       }) {
    EXPECT_EQ(meeting.isExpired(now), isExpired) << what;
    EXPECT_EQ(meeting.isPast(now), isPast) << what;
    EXPECT_EQ(meeting.isPastForListing(now), isPastForListing) << what;
  }
}

TEST(Meeting, EndsAsPlannedFromWhereItBegins) {
  const Time start = parseServerTime("2026-03-01T10:00:00").value();
  const MeetingModel planned{.scheduledStartTime = start, .scheduledEndTime = start + 90s};
  // Works on a copy, so each change below is tried on the untouched plan and none adds to another.
  const auto with = [&](auto change) {
    MeetingModel meeting = planned;
    change(meeting);
    return meeting.effectiveEnd();
  };
  EXPECT_EQ(planned.effectiveEnd(), start + 90s);
  // Whole minutes only: 90 seconds count as 1.
  EXPECT_EQ(planned.scheduledDuration(), 1);
  // The planned length is kept and moved to where the meeting really began: planned for 10:00:00
  // to 10:01:30 but started at 11:00:00, it ends at 11:01:30.
  EXPECT_EQ(with([&](auto& m) { m.sessionStartedAt = start + 1h; }), start + 1h + 90s);
  // A next occurrence moves the end only if the meeting is also marked as a recurring room, as in
  // the line after this.
  EXPECT_EQ(with([&](auto& m) { m.nextOccurrence = start + 24h; }), start + 90s);
  EXPECT_EQ(with([&](auto& m) { m.nextOccurrence = start + 24h, m.isRecurringRoom = true; }), start + 24h + 90s);
  // A personal meeting has no planned end to show, and neither has one that carries a session id,
  // even though both still hold the planned times.
  EXPECT_EQ(with([](auto& m) { m.isPersonal = true; }), std::nullopt);
  EXPECT_EQ(with([](auto& m) { m.sessionId = 42; }), std::nullopt);
  // The session id is part of the key, so that several sessions of one meeting can stand in a list
  // without sharing a key.
  EXPECT_EQ((MeetingModel{.meetingUuid = "m", .sessionId = 42, .seriesPublicId = ""}.rowKey()), "m#42");
  EXPECT_EQ((MeetingModel{.meetingUuid = "m", .seriesPublicId = ""}.publicJoinId()), "m");
}

TEST(Participant, IsShownByTheBestNameThereIs) {
  struct Case {
    ParticipantResponse participant;
    const char *fullName, *initials;
  };
  for (const auto& [participant, fullName, initials] : {
           Case{{.username = "u", .firstName = "ada", .lastName = "lovelace"}, "ada lovelace", "AL"},
           Case{{.firstName = "ada", .lastName = ""}, "ada ", "A"},
           Case{{.username = "u", .lastName = "lovelace"}, "lovelace", "U"},
           Case{{.participantName = "  mary  ann smith "}, "  mary  ann smith ", "MS"},
           Case{{.participantName = "x"}, "x", "X"},
           Case{{.participantEmail = " bea@example.org"}, "Anonymous", "B"},
           Case{{}, "Anonymous", "?"},
       }) {
    EXPECT_EQ(participant.fullName(), fullName);
    EXPECT_EQ(participant.initials(), initials);
  }
}

TEST(MeetingRequest, SendsOnlyWhatWasChosen) {
  const auto update = MeetingUpdateRequest{.title = "Room", .isPasswordProtected = true}.toJson();
  // Optional values that were not set are left out, but the switches are sent with their defaults
  // even if the caller did not touch them. An update therefore also says how the waiting room and
  // dial-in should be. The keys come out in alphabetical order, which is what makes comparing the
  // text possible.
  EXPECT_EQ(toJsonText(update), R"({"dialInEnabled":false,"hostVideoOn":true,"isPasswordProtected":true,)"
                                R"("participantScreenShareOn":true,"participantVideoOn":true,"title":"Room",)"
                                R"("waitingRoomEnabled":false})");
  const auto create = MeetingCreateRequest{.title = "T", .recurrenceDaysOfWeek = {{"MONDAY"}}}.toJson();
  EXPECT_EQ(toJsonText(*create.at("recurrenceDaysOfWeek")), R"(["MONDAY"])");
  // Asking for a key that is not there gives something that counts as false here, where a standard
  // map would throw.
  EXPECT_FALSE(create.at("recurrenceUnit"));
}

TEST(Session, HasLabelsForPeople) {
  struct Length {
    std::int64_t seconds;
    std::optional<std::string> label;
  };
  // Hours appear only from 3600 seconds on, and minutes get a leading zero only behind them: 3725
  // is 1 hour, 2 minutes and 5 seconds, so "1:02:05", while 7 gives "0:07". Zero has no label.
  for (const auto& [seconds, label] :
       {Length{0, {}}, {7, "0:07"}, {2707, "45:07"}, {3600, "1:00:00"}, {3725, "1:02:05"}}) {
    EXPECT_EQ((MeetingSessionInfo{.durationSeconds = seconds}.durationLabel()), label);
  }
  struct Size {
    std::int64_t bytes;
    std::optional<std::string> label;
  };
  // Units step at 1024, and gigabytes are the largest, so 2048 of them stay "2048 GB". Small
  // amounts keep one decimal and 100 KB does not. The ll suffix matters, as 5 shifted by 30 does
  // not fit a 32-bit int.
  for (const auto& [bytes, label] : {Size{0, {}},
                                     {1023, "1023 B"},
                                     {1024, "1.0 KB"},
                                     {1536, "1.5 KB"},
                                     {102400, "100 KB"},
                                     {5ll << 30, "5.0 GB"},
                                     {2048ll << 30, "2048 GB"}}) {
    EXPECT_EQ((Recording{.fileSize = bytes}.sizeLabel()), label);
  }
  EXPECT_TRUE(read<Recording>(R"({"id": 1})")->isActive());
}

TEST(Report, TellsTheLastRowOnThePage) {
  // The page size is left at the record's default. Pages count from zero, so page 0 with 10 rows
  // ends at row 10.
  const auto lastShown = [](std::int64_t page, std::size_t rows, std::int64_t total) {
    return MeetingReportPage{.rows = std::vector<MeetingReportRow>(rows), .page = page, .totalElements = total}
        .lastShown();
  };
  EXPECT_EQ(lastShown(0, 0, 0), 0);
  EXPECT_EQ(lastShown(0, 10, 24), 10);
  EXPECT_EQ(lastShown(2, 4, 24), 24);
  // The same page and rows as before, but a total of 20: the answer is held to the total and does
  // not go past it.
  EXPECT_EQ(lastShown(2, 4, 20), 20);
  // A text is no truth value. It is passed over, and does not make the row unreadable.
  EXPECT_FALSE(read<ParticipantReportRow>(R"({"guest": "true"})")->guest);
}

TEST(SharedMedia, KnowsWhereTheVideoShouldBe) {
  const auto at = [](const char* state, std::int64_t now) {
    return SharedMediaSession{.state = state, .positionMs = 10'000, .rate = 1.5, .anchorTsMs = 100'000}
        .expectedPositionMs(now);
  };
  // Two seconds have passed since the anchor, at a rate of 1.5: 10,000 + 2,000 × 1.5 = 13,000.
  EXPECT_EQ(at("playing", 102'000), 13'000);
  // A clock far behind the anchor would give 10,000 - 150,000, so the position is held at 0.
  EXPECT_EQ(at("playing", 0), 0);
  EXPECT_EQ(at("paused", 102'000), 10'000);
  EXPECT_FALSE(read<SharedMediaSession>("{}")->isActive());
}

TEST(SharedMedia, FindsTheVideoInWhatWasPasted) {
  struct Case {
    const char* text;
    std::optional<std::string> id;
  };
  // An id has exactly eleven characters, so one more is refused. In links the host decides first,
  // in whatever case, which is why example.org gives nothing despite a fitting v. The id may then
  // follow a v that is not the first parameter, or a path segment such as shorts, embed or v.
  for (const auto& [text, id] : {
           Case{" abc_DEF-123 ", "abc_DEF-123"},
           Case{"abc_DEF-1234", {}},
           Case{"https://youtu.be/abc_DEF-123?t=9", "abc_DEF-123"},
           Case{"youtu.be/", {}},
           Case{"https://m.YouTube.com/watch?t=1&v=abc_DEF-123", "abc_DEF-123"},
           Case{"https://www.youtube.com/watch?v=short", {}},
           Case{"https://www.youtube-nocookie.com/embed/abc_DEF-123", "abc_DEF-123"},
           Case{"www.youtube.com/shorts/abc_DEF-123/", "abc_DEF-123"},
           Case{"https://www.youtube.com/x/v/abc_DEF-123", "abc_DEF-123"},
           Case{"https://example.org/watch?v=abc_DEF-123", {}},
           Case{"", {}},
       }) {
    EXPECT_EQ(SharedMediaSession::parseYoutubeId(text), id) << text;
  }
}

TEST(ChatMessage, TakesWhatItCanUse) {
  const auto message = read<ChatMessageModel>(
                           R"({"content": "Hi", "sentAt": 12, "replyTo": "x", "mentions": [7, "u:8"],
      "attachments": [{"mimeType": "image/png"}, 5]})")
                           .value();
  // The time and replyTo have the wrong type and are dropped, the number 7 among the mentions
  // becomes text, and the attachment that is no object is skipped.
  EXPECT_EQ(message,
            (ChatMessageModel{.content = "Hi", .mentions = {"7", "u:8"}, .attachments = {{.mimeType = "image/png"}}}));
  EXPECT_TRUE(message.attachments[0].isImage());
  // Other fields are strict. The last case differs from the skipped attachment above: this one is
  // an object, and a wrong field inside it fails the whole message.
  for (const char* wrong : {R"({"deleted": "true"})", R"({"id": "1"})", R"({"attachments": [{"width": "9"}]})"}) {
    EXPECT_FALSE(reads<ChatMessageModel>(wrong)) << wrong;
  }
}

TEST(ChatMessage, IsPrivateBetweenTwo) {
  const ChatMessageModel message{.senderChatId = "u:1", .recipientChatId = "u:2"};
  EXPECT_EQ(message.peerChatId("u:1"), "u:2");
  EXPECT_EQ(message.peerChatId("u:2"), "u:1");
  // Without a recipient there is no peer, although the sender is somebody else than the one
  // asking.
  EXPECT_EQ((ChatMessageModel{.senderChatId = "u:1"}.peerChatId("u:2")), std::nullopt);
}

TEST(Settings, AreAsExpectedUntilTheUserChangesThem) {
  const auto settings = read<UserSettings>(
      R"({"meetingReminders": null, "autoRecord": "true", "incomingCallRing": false, "defaultMeetingDurationMinutes": 45.9})");
  // A null and a text in place of a truth value both leave the default, and 45.9 minutes are cut
  // to 45. A duration given as text, however, fails the settings as a whole.
  EXPECT_EQ(settings, (UserSettings{.defaultMeetingDurationMinutes = 45, .incomingCallRing = false}));
  EXPECT_FALSE(reads<UserSettings>(R"({"defaultMeetingDurationMinutes": "45"})"));
}

TEST(Plan, GrantsWhatItNames) {
  const auto plan =
      read<Plan>(R"({"features": {"a": "full", "b": "Limited", "c": null}, "limits": {"x": 5.5, "y": "6"}})").value();
  // The names of grants are read in any of the cases shown, and null means denied. Limits are cut
  // to whole numbers, and the one given as text is left out.
  EXPECT_EQ(plan.features,
            (FeatureGrants{{"a", FeatureGrant::allowed}, {"b", FeatureGrant::limited}, {"c", FeatureGrant::denied}}));
  EXPECT_EQ(plan.limits, (PlanNumbers{{"x", 5}}));
  // A grant of the wrong type fails the plan, but features that are no object at all are ignored.
  EXPECT_FALSE(reads<Plan>(R"({"features": {"a": true}})"));
  EXPECT_TRUE(reads<Plan>(R"({"features": true})"));
  // A limit may be a bare number or an object with its effective value. An object without one adds
  // no entry.
  EXPECT_EQ(read<MySubscription>(R"({"limits": {"a": {"effective": 100}, "b": 50, "c": {}}})")->limits,
            (EffectiveLimits{{"a", {100}}, {"b", {50}}}));
}

TEST(Plan, DeniesAndLimitsOnlyWhatItSays) {
  const auto plan = read<PlanLimits>(
                        R"({"features": {"a": "FULL", "b": "NONE", "c": null, "d": "CUSTOM", "e": false},
          "limits": {"x": 5, "y": {"effective": 0}, "z": -1, "q": "7"}})")
                        .value();
  // Only NONE denies. Null, unknown words and missing features are allowed here, whereas Plan in
  // the test above reads null as denied.
  for (const char* feature : {"a", "c", "d", "e", "missing"}) EXPECT_TRUE(plan.allows(feature)) << feature;
  EXPECT_FALSE(plan.allows("b"));
  EXPECT_EQ(plan.limit("x"), 5);
  // Zero is a real limit that leaves nothing to use. It must not be mixed up with having no limit,
  // which is what -1, a text or a missing entry gives.
  EXPECT_EQ(plan.limit("y"), 0);
  for (const char* metric : {"z", "q", "missing"}) EXPECT_EQ(plan.limit(metric), std::nullopt) << metric;
  EXPECT_TRUE(read<PlanLimits>(R"({"features": [], "limits": null})")->allows("a"));
}

TEST(Billing, NeverFailsOverAmounts) {
  // An amount given as text and a cycle given as a number fall back to their defaults, so the
  // invoice can still be shown. Seats are strict, on the invoice as well as in a scheduled change.
  EXPECT_EQ(read<BillingInvoice>(R"({"totalCents": "100", "cycle": 1})"),
            (BillingInvoice{.cycle = BillingCycle::monthly}));
  EXPECT_FALSE(reads<BillingInvoice>(R"({"seats": "3"})"));
  EXPECT_EQ(read<BillingSubscription>(R"({"scheduled": {"pendingSeats": 4}})")->scheduled.pendingSeats, 4);
  EXPECT_FALSE(reads<BillingSubscription>(R"({"scheduled": {"pendingSeats": "4"}})"));
}

}  // namespace
}  // namespace app
