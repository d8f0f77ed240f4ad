// What a host asks of somebody who alone can do it: to turn on their microphone or camera.
#pragma once

#include <set>

#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/room_provider.h"

namespace app {

struct ParticipantRequest {
  enum class Kind { unmute, startVideo };
  std::string requester;  ///< a name; empty if it isn't known
  Kind kind{};
  bool operator==(const ParticipantRequest&) const = default;
};

/// Its state is the request that the user has not seen yet. Only hosts, co-hosts and the server can ask.
class ParticipantRequestsNotifier : public StateNotifier<std::optional<ParticipantRequest>> {
 public:
  ParticipantRequestsNotifier();

  // By identity. False: nobody is asked, because the connection is lost. If the loss is noticed only later, they are
  // asked again once it is back.
  bool askToUnmute(const std::string& identity) { return send(ParticipantRequest::Kind::unmute, identity); }
  bool askToStartVideo(const std::string& identity) { return send(ParticipantRequest::Kind::startVideo, identity); }
  bool askAllToStartVideo();

  void clear() { set(std::nullopt); }

 private:
  bool send(ParticipantRequest::Kind kind, const std::string& to);
  void receive(const media::DataPacket& packet);
  void follow(RoomState::Phase phase);
  void forgetBefore(std::chrono::seconds age);

  using Clock = SleeplessClock;
  struct Sent {
    std::string data, to;
    Clock::time_point at;
  };

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  std::vector<Sent> sent_;
  std::set<std::string> known_;  // the ids of those that were received
  bool isConnected_ = room_->state().phase == RoomState::Phase::connected;
  const Subscription packets_, phases_;
};
inline Provider<ParticipantRequestsNotifier> participantRequestsProvider;

}  // namespace app
