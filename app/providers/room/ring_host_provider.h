// For hosts: who is invited but isn't there, and calling them.
#pragma once

#include "core/network/api_client.h"
#include "data/models/ring_models.h"
#include "providers/room/room_provider.h"
#include "providers/room/waiting_room_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

struct RingHostState {
  std::vector<RingCandidate> candidates;  ///< each has a `canonicalId`; without those who wait to be let in
  /// What became of the calls, by `canonicalId`: "RINGING", "ACCEPTED", "DECLINED", "BUSY", "TIMEOUT".
  std::map<std::string, std::string> states;
  bool loading = false;
  bool operator==(const RingHostState&) const = default;
};

class RingHostNotifier : public StateNotifier<RingHostState> {
 public:
  explicit RingHostNotifier(std::string meetingId);

  // A failure says why.
  Task<Result<>> ring(std::string canonicalId);
  Task<Result<>> ringAll();

 private:
  ApiClient::Options asMember() const;
  Task<Result<>> load(MeetingSync::IsLatest isLatest);
  void refreshSoon();
  bool isAtTheDoor(const RingCandidate& who) const;
  void receive(const StompFrame& frame);

  const std::string meetingId_;
  const std::shared_ptr<ApiClient> client_ = apiClientProvider();
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<WaitingRoomParticipantsNotifier> waiting_;
  std::size_t people_ = 0;
  Timer refreshing_;
  std::vector<Subscription> subscriptions_;
  MeetingSync sync_{meetingId_, [this](MeetingSync::IsLatest isLatest) { return load(std::move(isLatest)); }};
  int connection_ = sync_.connection();  // at the latest load
};
inline Provider<RingHostNotifier, std::string> ringHostProvider;

}  // namespace app
