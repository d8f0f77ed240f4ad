/*
 * Turns the body of a realtime frame into an event. A body with an eventId is read as the record
 * itself; any other is put together field by field, with substitutes for what is missing.
 */
#include "data/models/websocket_event.h"

#include <glib.h>

#include <algorithm>

#include "core/utils/json.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(WebSocketEvent)

namespace {

/// "hand_raised" and "handRaised" both mean HAND_RAISED.
WsEventType typeNamed(const std::string& name) {
  // Applied to both sides of the search: "hand_raised" and "HAND_RAISED" both become "HANDRAISED".
  const auto plain = [](const std::string& text) {
    std::string letters;
    for (const char c : text) {
      if (c != '_') letters += g_ascii_toupper(c);
    }
    return letters;
  };
  const auto& names = wireNames(WsEventType());
  const auto found = std::ranges::find(names, plain(name), plain);
  // The index becomes the enum value, so the names must stand in the order of WsEventType.
  if (found != names.end()) return static_cast<WsEventType>(found - names.begin());
  g_warning("Unknown event type: %s", name.c_str());
  return WsEventType::unknown;
}

}  // namespace

std::optional<WebSocketEvent> WebSocketEvent::parse(std::string_view body) {
  const auto json = parseJson(body);
  if (!json || !json->get<std::string>("type")) {
    g_warning("Not an event: %zu bytes", body.size());
    return std::nullopt;
  }
  if (json->at("eventId")) {
    auto event = fromJson(*json);
    return event ? std::optional(std::move(*event)) : std::nullopt;
  }
  const auto text = [&](const char* key) { return json->get<std::string>(key); };
  const Time now = std::chrono::system_clock::now();
  // The more specific eventType wins. The check for "type" above ensures that this is never null.
  const auto* type = text("eventType") ? text("eventType") : text("type");
  const auto* data = json->get<ValueMap>("data");
  // Without "data" the whole object serves as data, "type" included.
  return WebSocketEvent{
      .type = typeNamed(*type),
      .eventId = text("id") ? *text("id") : std::to_string(now.time_since_epoch() / std::chrono::milliseconds(1)),
      .timestamp = text("timestamp") ? parseServerTime(*text("timestamp")).value_or(now) : now,
      .data = data ? *data : *json->as<ValueMap>()};
}

}  // namespace app
