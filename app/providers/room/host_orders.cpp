/*
 * Mutes one participant or all of them, and repeats the order one by one for those who seem not to
 * have heard it. Both ways leave entries in orders_, which follow() goes through on each change of
 * the room and drops once they are heard, repeated or too old. After muteAll() a timer calls
 * follow() as well, since a client that ignores the request may cause no change.
 */
#include "providers/room/host_orders.h"

#include "data/repositories/meeting_repository.h"

using namespace std::chrono_literals;

namespace app {

constexpr auto kLongestLoss = 2min;  // until a client has noticed the loss and given up
constexpr auto kObeying = 2s;        // until every client that was asked to mute has done so
constexpr auto kResuming = 10s;      // after coming back: what is turned on later was meant to be

static Task<Result<>> tellService(MeetingPass pass, std::string identity, media::Source source) {
  const auto meetings = meetingRepositoryProvider();
  co_return co_await meetings->muteParticipant(pass, identity, true,
                                               source == media::Source::camera ? "video" : "audio");
}

static bool isOn(const media::Participant& who, media::Source source) {
  const auto* sent = who.find(source);
  return sent && !sent->muted;
}

void HostOrders::remember(Order order) {
  // One order for each identity and source: a newer one replaces the older, with a new sid and
  // time limit.
  std::erase_if(orders_,
                [&](const Order& old) { return old.identity == order.identity && old.source == order.source; });
  orders_.push_back(std::move(order));
}

Task<Result<>> HostOrders::turnOff(const media::Participant& whose, media::Source source) {
  remember({whose.identity, whose.sid, source, Clock::now() + kLongestLoss});
  return tellService(room_->state().pass(), whose.identity, source);
}

Task<Result<>> HostOrders::muteAll() {
  // A copy, since the room may change during the wait. Whoever was already muted before the
  // request gets no order.
  const RoomState before = room_->state();
  const auto told = co_await meetingRepositoryProvider()->muteAllParticipants(before.pass());
  if (!told) co_return told;
  const auto now = Clock::now();
  for (const auto& who : before.participants)
    if (!who->isLocal && isOn(*who, media::Source::microphone))
      remember({who->identity, who->sid, media::Source::microphone, now + kLongestLoss, now + kObeying});
  follow(room_->state());
  unheard_.start(kObeying, [this] { follow(room_->state()); });
  co_return told;
}

void HostOrders::follow(const RoomState& room) {
  // Taken out first, because turnOff() puts its new order into orders_ while this loop runs.
  for (Order& order : std::exchange(orders_, {})) {
    if (Clock::now() > order.until) continue;
    if (const auto who = room.find(order.identity)) {
      const bool isSent = who->find(order.source), isOn = app::isOn(*who, order.source), isBack = who->sid != order.sid;
      // Still on counts as unheard after a reconnection, or two seconds after muteAll(). The new
      // order has no obeyedBy, so it isn't repeated for that reason again.
      const bool isUnheard = isOn && (isBack || (order.obeyedBy && Clock::now() >= *order.obeyedBy));
      if (isUnheard) std::ignore = start(turnOff(*who, order.source));
      // After muteAll(), "off" is enough. After turnOff(), it must go off and on again on the same
      // connection.
      const bool isHeard = isBack ? isSent : order.obeyedBy ? !isOn : isOn && order.wasOff;
      if (isUnheard || isHeard) continue;
      if (isBack) order.until = std::min(order.until, Clock::now() + kResuming);
      order.wasOff |= !isOn;
    }
    orders_.push_back(std::move(order));
  }
}

}  // namespace app
