/*
 * Checks how a realtime event is read from text: the full form, the loose form with its fields
 * beside the type, and input that gives no event at all.
 */
#include "data/models/websocket_event.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(RealtimeEvent, ReadsEveryFormOfTheServer) {
  const auto strict = WebSocketEvent::parse(
      R"({"type": "ROLE_CHANGED", "eventId": "e", "timestamp": "2024-03-01T10:00:00", "data": {"a": 1}})");
  EXPECT_EQ(strict, (WebSocketEvent{.type = WsEventType::roleChanged,
                                    .eventId = "e",
                                    .timestamp = *parseServerTime("2024-03-01T10:00:00Z"),
                                    .data = {{"a", 1}}}));
  const auto loose = WebSocketEvent::parse(R"({"type": "PARTICIPANT_EVENT", "eventType": "hand_raised", "id": "7"})");
  EXPECT_EQ(loose->type, WsEventType::handRaised);
  EXPECT_EQ(loose->eventId, "7");
  // Without a "data" field the whole message becomes the data, here type, eventType and id.
  EXPECT_EQ(loose->data.size(), 3u);
  EXPECT_EQ(WebSocketEvent::parse(R"({"type": "SOMETHING_NEW"})")->type, WsEventType::unknown);
  // The last text has an eventId but no timestamp or data and is turned down, while the same type
  // alone is read as unknown.
  for (const char* wrong : {"", "[]", "{}", R"({"type": 5})", R"({"type": "SOMETHING_NEW", "eventId": "e"})"}) {
    EXPECT_EQ(WebSocketEvent::parse(wrong), std::nullopt) << wrong;
  }
}

}  // namespace
}  // namespace app
