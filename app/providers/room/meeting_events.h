// What the service tells everybody in a meeting, by kind: the one place that reads these messages.
//
//   events_ = meetingEventsProvider(meetingId);
//   muted_ = events_->on(WsEventType::participantMuted, [this](const MeetingEvent& event) { ... });
#pragma once

#include "data/models/websocket_event.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

struct MeetingEvent {
  WsEventType type = WsEventType::unknown;
  std::string id;
  std::string identity;  ///< whom it is about, as on the media server; empty if that's nobody
  Value data;            ///< all that it says, in one map
  std::optional<double> number(const char* key) const;
  std::string text(const char* key) const;  ///< a name or the like, fit to be shown; empty without one
  bool operator==(const MeetingEvent&) const = default;
};

/// Its state is the latest event; the same one is told only once. Listens for as long as anybody holds it, however
/// often the channel is lost.
class MeetingEvents : public StateNotifier<MeetingEvent> {
 public:
  explicit MeetingEvents(std::string meetingId,
                         std::shared_ptr<WebSocketNotifier> channel = webSocketNotifierProvider());

  /// Calls back for every event of this kind, until the subscription ends.
  Subscription on(WsEventType type, Listener handler);

 private:
  void receive(const StompFrame& frame, bool isAboutPeople);
  std::string identityIn(const Value& data) const;

  const std::string meetingId_;
  const std::shared_ptr<WebSocketNotifier> channel_;
  Subscription ofMeeting_, ofPeople_;
};
inline Provider<MeetingEvents, std::string> meetingEventsProvider;

}  // namespace app
