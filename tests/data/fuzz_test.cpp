// Damaged and random input for everything that reads what others send. FUZZ_SECONDS says for how
// long (2); a failure names the seed, and FUZZ_SEED repeats it.
#include <glib.h>
#include <gtest/gtest.h>

#include <ctime>
#include <random>
#include <span>

#include "core/router/links.h"
#include "core/utils/deep_link_utils.h"
#include "core/utils/json.h"
#include "data/models/auth_models.h"
#include "data/models/billing_models.h"
#include "data/models/chat_models.h"
#include "data/models/contact_model.h"
#include "data/models/in_meeting_models.h"
#include "data/models/livekit_models.h"
#include "data/models/meeting_model.h"
#include "data/models/plan_models.h"
#include "data/models/recent_meeting.h"
#include "data/models/report_models.h"
#include "data/models/session_models.h"
#include "data/models/shared_media_session.h"
#include "data/models/user_settings.h"
#include "data/models/websocket_event.h"
#include "data/models/whiteboard_board.h"
#include "data/models/whiteboard_wire.h"
#include "services/realtime/stomp_frame.h"

namespace app {
namespace {

// Starting points for damaged(). Most are JSON; the STOMP frame and the two links are not, so they
// take the byte-by-byte way there. The frame's closing zero byte is added as a std::string because
// one written inside the literal would simply end it.
const std::vector<std::string> kMessages = {
    R"({"id": 7, "meetingUuid": "4f1c", "title": "Stand-up", "hostUserId": 3, "hostUsername": "anna",
        "meetingStatus": "STARTED", "scheduledStartTime": "2026-03-01T10:00:00.5+06:00", "maxParticipants": 100,
        "isPasswordProtected": true, "meetingPassword": "246810", "sessionId": 4, "participants": [{"id": 1,
        "participantRole": "HOST", "invitationStatus": "ACCEPTED", "joinTime": "2026-03-01T10:00:00Z"}]})",
    R"({"id": 12, "senderChatId": "u:3", "senderName": "Zoë", "content": "a\u0000b 😀", "mentions": [7, "g:1"],
        "replyTo": {"senderName": "Ben"}, "attachments": [{"id": 1, "sizeBytes": 9e3}], "sentAt": "2026-03-01T10:00"})",
    R"({"accessToken": "a.b.c", "refreshToken": "r", "expiresIn": 900, "success": true, "wsUrl": "ws://x", "roomName": "r",
        "user": {"id": 1, "email": "a@b", "username": "a", "createdAt": "2026-03-01T10:00:00Z"}})",
    R"({"type": "HAND_RAISED", "eventId": "e", "timestamp": "2026-03-01T10:00:00Z", "data": {"eventData": {"a": [1, 2.5]}}})",
    R"({"limits": {"a": {"effective": 100}, "b": 50}, "features": {"x": "FULL"}, "usage": {"a": 1}, "cycle": "ANNUAL",
        "lines": [{"description": "x", "amountCents": 100}], "scheduled": {"pendingSeats": 3}, "rows": [{"serial": 1}]})",
    R"({"t": "s", "id": "a_1_0", "by": "a", "ep": 1, "c": 4294967295, "w": 0.004, "tl": "pen", "p": [0.1, 0.2], "k": 1, "l": true})",
    R"({"v": 1, "epoch": 2, "ops": [{"t": "h", "id": "a", "k": "arrow", "a": [0, 1], "b": [1, 0]}, {"t": "x", "id": "b",
        "sz": 0.03, "at": [0, 0], "s": "x"}, {"t": "e", "id": "c", "ids": ["d"]}, {"t": "c", "id": "f", "ep": 3}]})",
    R"({"t": "lv", "id": "a", "c": 1, "w": 0.004, "tl": "highlighter", "i": 0, "p": [0.1, 0.2], "d": true})",
    "MESSAGE\nsubscription:sub-1\ndestination:/topic/meeting/4f1c\\cx\ncontent-length:2\n\n{}" + std::string(1, '\0'),
    "zunaro://join/4f1c?pwd=MjQ2ODEw&next=%2Fhome#x",
    "https://meeting.qarn.example/join/4f1c%2e%2e?pwd=MjQ2ODEw",
};
// Used in two ways: spliced into raw text as they are, or parsed by misfill() as a replacement
// value. Pieces such as "[[[[" or "\xff" do not parse and become an empty Value there.
const std::vector<std::string> kPieces = {"null", "true", "-1",   "9223372036854775807",      "1e308", "\"\"",
                                          "[]",   "{}",   "[[[[", "\"9999-12-31T23:59:59Z\"", "\\",    "\"",
                                          "\n\n", "%",    "\xff", std::string(1, '\0')};

/// What was read once reads the same again: no field was half-read.
template <class... Records>
void readAll(const Value& json) {
  // The type_identity argument carries just the type, so no Record has to be built. A Record that
  // refuses the input is a good outcome; a refusal of what it has itself written is not.
  const auto read = [&]<class Record>(std::type_identity<Record>) {
    const auto first = Record::fromJson(json);
    if (!first) return;
    const auto second = Record::fromJson(first->toJson());
    ASSERT_TRUE(second) << first->toString();
    const auto third = Record::fromJson(second->toJson());
    // The second and third readings are compared, not the first and second: the first may still
    // hold something that its own toJson() writes in another form. From the second on, nothing may
    // change.
    ASSERT_EQ(second->toString(), third->toString());
  };
  (read(std::type_identity<Records>()), ...);
}

// Gives the same text to readers of quite different formats, since a peer may send anything
// anywhere. Where a result is dropped, getting through without a crash is the test. It returns
// void because the ASSERT macros leave the function with a plain return.
void readEverything(const std::string& input) {
  WebSocketEvent::parse(input);
  if (const auto frame = StompFrame::parse(input)) {
    const auto again = StompFrame::parse(frame->toText());
    ASSERT_TRUE(again);
    ASSERT_EQ(again->body, frame->body);
  }
  if (const auto link = linkAmong({input})) locationOfLink(*link);
  DeepLinkUtils::extractMeetingId(input);
  DeepLinkUtils::extractMeetingPassword(input);
  SharedMediaSession::parseYoutubeId(input);

  // Static, so whatever the assembler holds passes from one input to the next. A failure here may
  // therefore depend on earlier inputs, and repeating it takes the whole run from its seed.
  static WbChunkAssembler assembler;
  if (const auto op = assembler.feed(input, "a")) {
    const Value once = op->toJson();
    const auto again = WbOp::fromJson(once);
    ASSERT_TRUE(again);
    ASSERT_EQ(again->toJson(), once);
  }
  readWbLive(input);

  const auto json = parseJson(input);
  if (!json) return;
  // A board is made from whatever JSON came, so it may differ from the input. What it has written
  // itself must come back unchanged.
  const Value board = WbBoard::fromJson(*json).toJson();
  ASSERT_EQ(WbBoard::fromJson(board).toJson(), board);
  ASSERT_EQ(parseJson(toJsonText(*json)), json);
  readAll<AuthResponse, RegisterResponse, UserModel, ParticipantResponse, MeetingModel, RecentMeeting,
          MeetingSessionInfo, Recording, MeetingReportPage, ParticipantReportRow, LiveParticipant, LiveKitTokenResponse,
          ChatMessageModel, ChatReader, ContactModel, WaitingParticipant, LocalRecordingState, UserSettings, Plan,
          MySubscription, PlanLimitRefusal, BillingSubscription, BillingInvoice, BillingQuote, PaymentOrderStatus,
          SharedMediaSession, WebSocketEvent>(*json);
}

/// A number from 0, below `limit`.
std::size_t below(std::size_t limit, std::mt19937& random) {
  // The distribution includes both ends, hence the minus one. The limit must be at least 1, as 0
  // would wrap round to the largest size_t; that is why callers pass size() + 1 or check for
  // emptiness first.
  return std::uniform_int_distribution<std::size_t>(0, limit - 1)(random);
}

/// Puts something else in one place of a message, which stays JSON.
void misfill(Value& value, std::mt19937& random) {
  auto* map = std::get_if<ValueMap>(&value);
  auto* list = std::get_if<ValueList>(&value);
  const std::size_t size = map ? map->size() : list ? list->size() : 0;
  // Three times in four it goes one level deeper, otherwise it replaces the value it stands on. A
  // value two levels down is thus reached with a chance of 3/4 × 3/4 = 9/16. Plain values and
  // empty containers have size 0 and are replaced at once.
  if (size > 0 && below(4, random) > 0) {
    const auto index = below(size, random);
    return misfill(map ? std::next(map->begin(), index)->second : (*list)[index], random);
  }
  value = parseJson(kPieces[below(kPieces.size(), random)]).value_or(Value());
}

std::string damaged(std::mt19937& random) {
  std::string text = kMessages[below(kMessages.size(), random)];
  // JSON mostly gets a wrong value in a sound structure, which reaches the models; one time in
  // four it falls through to the damage below, which mostly tests the parser.
  if (auto json = parseJson(text); json && below(4, random) > 0) {
    misfill(*json, random);
    return toJsonText(*json);
  }
  for (auto changes = below(4, random) + 1; changes > 0; --changes) {
    const auto from = below(text.size() + 1, random);
    // Cut off at the end of the text: with 20 bytes, a start at 15 and a drawn length of 11, 5
    // remain. A start right at the end gives 0, which makes the replacement below a pure
    // insertion.
    const auto length = std::min(below(12, random), text.size() - from);
    switch (below(3, random)) {
      case 0:
        text.replace(from, length, kPieces[below(kPieces.size(), random)]);
        break;
      case 1:
        text.insert(below(text.size() + 1, random), text.substr(from, length));
        break;
      case 2:
        for (char& c : std::span(text).subspan(from, length)) c = static_cast<char>(below(256, random));
        break;
    }
  }
  return text;
}

TEST(Readers, SurviveWhateverComes) {
  const auto setting = [](const char* name, unsigned otherwise) {
    const char* value = g_getenv(name);
    return value ? static_cast<unsigned>(std::stoul(value)) : otherwise;
  };
  // FUZZ_SEED comes first. Without it, a run with FUZZ_SECONDS draws a new seed, while a plain run
  // uses 1 and so meets the same sequence of inputs.
  const unsigned seed = setting("FUZZ_SEED", g_getenv("FUZZ_SECONDS") ? std::random_device()() : 1);
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(setting("FUZZ_SECONDS", 2));
  g_printerr("FUZZ_SEED=%u\n", seed);  // a crash says nothing else
  const auto quiet = g_log_set_default_handler([](const char*, GLogLevelFlags, const char*, gpointer) {}, nullptr);
  std::mt19937 random(seed);
  // The undamaged messages go first, so a failure here has nothing to do with damage.
  for (const std::string& message : kMessages) readEverything(message);
  // An ASSERT inside readEverything() ends that function but not this loop, so the loop has to ask
  // for itself.
  while (std::chrono::steady_clock::now() < end && !HasFatalFailure()) {
    const std::string input = damaged(random);
    SCOPED_TRACE("seed " + std::to_string(seed) + ": " + input);
    const std::clock_t start = std::clock();  // of this process: the machine may be busy
    readEverything(input);
    // A second of processor time for one short input means that some reader's effort grows out of
    // proportion, which counts as a failure like a crash.
    ASSERT_LT(std::clock() - start, CLOCKS_PER_SEC);
  }
  g_log_set_default_handler(quiet, nullptr);
}

}  // namespace
}  // namespace app
