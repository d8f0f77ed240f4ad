// When a host turns off somebody's microphone or camera, this holds for one connection to the media server, and nobody
// can ask for it later. Somebody who has just lost their connection would never hear of it. So the host's client
// repeats it when they are back.
#pragma once

#include "providers/room/room_provider.h"

namespace app {

class HostOrders : public Lifetime {
 public:
  Task<Result<>> turnOff(const media::Participant& whose, media::Source source);
  /// Asks everybody's client to mute. Those whose clients don't hear of it are then muted one by one.
  Task<Result<>> muteAll();

 private:
  using Clock = SleeplessClock;
  struct Order {
    std::string identity, sid;
    media::Source source;
    Clock::time_point until;
    std::optional<Clock::time_point> obeyedBy = std::nullopt;  // only for muteAll(): "off" then means obeyed
    bool wasOff = false;
  };

  void remember(Order order);
  void follow(const RoomState& room);

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  std::vector<Order> orders_;
  Timer unheard_;
  const Subscription people_ = room_->listen([this](const RoomState& room) { follow(room); });
};
inline Provider<HostOrders> hostOrdersProvider;

}  // namespace app
