/*
 * Listens to two realtime destinations of one meeting and passes on their events in one common
 * form. receive() parses a frame, drops it if its kind belongs to the other destination, flattens
 * its data and works out whom it is about. The result becomes the notifier's state, and handlers
 * added with on() get those of their own type.
 */
#include "providers/room/meeting_events.h"

#include "core/constants/ws_destinations.h"
#include "toolkit/name.h"

namespace app {

/// Each kind is told in one of two places, and counts only there.
static bool isAboutPeople(WsEventType type) {
  using enum WsEventType;
  // There is no default, so a compiler can warn when a new type is missing here. Unknown types
  // count as being about people.
  switch (type) {
    case meetingStarted:
    case meetingEnded:
    case meetingUpdated:
    case meetingExpiring:
    case meetingExpiryCancelled:
    case sharedMedia:
    case whiteboard:
      return false;
    case participantJoined:
    case participantLeft:
    case participantUpdated:
    case waitingRoomRequested:
    case admitToMeeting:
    case denyEntry:
    case participantWaiting:
    case participantRemoved:
    case participantMuted:
    case participantUnmuted:
    case muteAllRequested:
    case handRaised:
    case handLowered:
    case roleChanged:
    case localRecordingStarted:
    case localRecordingStopped:
    case localRecordingPermissionChanged:
    case unknown:
      return true;
  }
}

// Whole numbers and fractions are held as different types, so both are tried. Anything else, such
// as a number sent as text, gives nothing.
std::optional<double> MeetingEvent::number(const char* key) const {
  if (const auto* whole = data.get<std::int64_t>(key)) return double(*whole);
  const auto* fraction = data.get<double>(key);
  return fraction ? std::optional(*fraction) : std::nullopt;
}

std::string MeetingEvent::text(const char* key) const {
  const auto* text = data.get<std::string>(key);
  return text ? plainName(*text) : "";
}

MeetingEvents::MeetingEvents(std::string meetingId, std::shared_ptr<WebSocketNotifier> channel)
    : StateNotifier({}), meetingId_(std::move(meetingId)), channel_(std::move(channel)) {
  ofMeeting_ = channel_->subscribe(WsDestinations::meetingEvents(meetingId_),
                                   [this](const StompFrame& frame) { receive(frame, false); });
  ofPeople_ = channel_->subscribe(WsDestinations::meetingParticipants(meetingId_),
                                  [this](const StompFrame& frame) { receive(frame, true); });
}

Subscription MeetingEvents::on(WsEventType type, Listener handler) {
  return listen([type, handler = std::move(handler)](const MeetingEvent& event) {
    if (event.type == type) handler(event);
  });
}

// The fields of "eventData" are lifted to the upper level, so handlers find them with a plain key.
// Where both levels have the same key, merge() keeps the upper value.
void MeetingEvents::receive(const StompFrame& frame, bool isAboutPeople) {
  auto event = WebSocketEvent::parse(frame.body);
  // An event that arrives at both destinations is thus handled once.
  if (!event || app::isAboutPeople(event->type) != isAboutPeople) return;
  // What belongs to the kind of event lies one level deeper.
  if (const auto more = event->data.find("eventData"); more != event->data.end())
    if (auto* fields = std::get_if<ValueMap>(&more->second)) event->data.merge(ValueMap(*fields));
  // The initialisers below run in the order written, so identityIn() reads the data before it is
  // moved away.
  Value data = std::move(event->data);
  set({.type = event->type, .id = std::move(event->eventId), .identity = identityIn(data), .data = std::move(data)});
}

// Takes an identity that is given directly, or else builds it from the user and the meeting:
// userId 42 in meeting "abc" gives "42-abc". The id may be a number or text; without a usable one
// the result is empty.
std::string MeetingEvents::identityIn(const Value& data) const {
  for (const char* key : {"liveKitIdentity", "participantId"})
    if (const auto* identity = data.get<std::string>(key)) return *identity;
  const Value* user = data.at("userId");
  if (!user) return "";
  const auto* number = user->as<std::int64_t>();
  const auto* text = user->as<std::string>();
  const std::string id = number ? std::to_string(*number) : text ? *text : "";
  return id.empty() ? "" : id + "-" + meetingId_;
}

}  // namespace app
