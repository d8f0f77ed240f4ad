/*
 * Checks the choice of message from the state of the room and of the reconnect. A table pairs both
 * with the expected title, text and whether rejoining is offered; at the end come two states that
 * need no message.
 */
#include "ui/widgets/room/room_message.h"

#include <gtest/gtest.h>

using namespace app;
using Phase = RoomState::Phase;
using Trying = RoomReconnectStatus::Phase;

namespace {

TEST(RoomMessage, SaysWhyNobodyIsThereAndOffersWhatCanHelp) {
  // Puts the room into the error phase with the given failure.
  const auto failed = [](ApiException why) { return RoomState{.phase = Phase::error, .failure = std::move(why)}; };
  struct Case {
    RoomState room;
    RoomReconnectStatus reconnect;
    std::string title, body;
    bool canRejoin;
  };
  // A known code decides the text, even over the service's own words, as with the expired link.
  // The plan limit also takes its number, 3, from the fields. Without a code, a refusal with
  // status 403 is quoted, but a message without status is replaced. A running reconnect comes
  // before both the failure and the connected phase, and shows its seconds.
  const Case kCases[] = {
      {failed({.message = "Members only.", .status = 403}), {}, "Can't join this meeting", "Members only.", false},
      {failed({.message = "Full.",
               .code = "plan_limit",
               .fields = ValueMap{{"metricKey", "meeting.participants.max"}, {"limit", 3}}}),
       {},
       "Can't join this meeting",
       "This meeting is full. Your plan allows 3 participants in a meeting.",
       false},
      {failed({.message = "as the service words it", .status = 409, .code = "meeting_link_expired"}),
       {},
       "Can't join this meeting",
       "This meeting link has expired. Please request a new meeting link from the host.",
       false},
      {failed({.code = "duplicate_meeting_session"}),
       {},
       "Disconnected from meeting",
       "This meeting was opened from another device.",
       true},
      {failed({.code = "meeting_connect_failed"}),
       {},
       "Can't join this meeting",
       "The connection failed. Try again, or try another network: some networks and VPNs block video meetings.",
       true},
      {failed({.message = "as the media client words it"}),
       {},
       "Disconnected from meeting",
       "Your connection was interrupted. Rejoin to continue.",
       true},
      {failed({}),
       {Trying::reconnecting, std::chrono::seconds(59)},
       "Reconnecting",
       "Getting you back into the meeting — 59s remaining",
       true},
      {{.phase = Phase::connected},
       {Trying::waitingForNetwork, std::chrono::seconds(7)},
       "Waiting for network",
       "No connection. We’ll rejoin automatically as soon as it’s back — 7s remaining",
       true},
  };
  for (const auto& [room, reconnect, title, body, canRejoin] : kCases) {
    const auto message = roomMessageFor(room, reconnect);
    // Stops here when there is no message, because the next lines read from it. The title tells
    // which case it was.
    ASSERT_TRUE(message) << title;
    EXPECT_EQ(message->title, title);
    EXPECT_EQ(message->body, body);
    EXPECT_EQ(message->canRejoin, canRejoin) << body;
  }
  EXPECT_FALSE(roomMessageFor({.phase = Phase::connected}, {}));
  EXPECT_FALSE(roomMessageFor(failed({.status = 403, .code = "passcode_required"}), {}));  // a question is open
}

}  // namespace
