/*
 * Turns off somebody's microphone or camera through the service and repeats it if they come back
 * under another sid with it on. turnOff() notes an order, and follow() checks the open orders
 * against a state of the room.
 */
#include "providers/room/host_mutes.h"

#include "data/repositories/meeting_repository.h"

using namespace std::chrono_literals;

namespace app {

constexpr auto kLongestLoss = 2min;  // until a client has noticed it and given up
constexpr auto kResuming = 10s;      // what is turned on later after coming back is meant so

static Task<Result<>> tellService(MeetingPass pass, std::string identity, media::Source source) {
  const auto meetings = meetingRepositoryProvider();
  co_return co_await meetings->muteParticipant(pass, identity, true,
                                               source == media::Source::camera ? "video" : "audio");
}

Task<Result<>> HostMutes::turnOff(const media::Participant& whose, media::Source source) {
  std::erase_if(orders_, [&](const Order& old) { return old.identity == whose.identity && old.source == source; });
  orders_.push_back({whose.identity, whose.sid, source, Clock::now() + kLongestLoss});
  return tellService(room_->state().pass(), whose.identity, source);
}

void HostMutes::follow(const RoomState& room) {
  // The list is taken out first, because turnOff() adds to orders_ during the loop.
  for (Order& order : std::exchange(orders_, {})) {
    if (Clock::now() > order.until) continue;
    if (const auto who = room.find(order.identity)) {
      const auto* sent = who->find(order.source);
      const bool isOn = sent && !sent->muted, isBack = who->sid != order.sid;
      if (isBack && isOn) std::ignore = start(turnOff(*who, order.source));
      // On the same connection, "on" after "off" means that they turned it on again themselves, so
      // the order is done.
      if (isBack ? sent != nullptr : isOn && order.wasOff) continue;  // told again, or they have heard it
      // Back without a track yet: ten seconds remain, unless the order ends sooner.
      if (isBack) order.until = std::min(order.until, Clock::now() + kResuming);
      order.wasOff |= !isOn;
    }
    orders_.push_back(std::move(order));
  }
}

}  // namespace app
