/*
 * Keeps a host's list of missing invitees and the state of each call, and sends the calls. Changes
 * in the room's head count or the waiting room lead through refreshSoon() to load(), which
 * replaces the list. Frames from the channel go through receive(), which writes the call's state
 * and loads the list anew once a call no longer rings. Whoever stands in the waiting room is kept
 * out of the list, both on loading and when that room changes.
 */
#include "providers/room/ring_host_provider.h"

#include "core/constants/ws_destinations.h"
#include "core/utils/json.h"
#include "providers/auth/auth_provider.h"

using namespace std::chrono_literals;

namespace app {

RingHostNotifier::RingHostNotifier(std::string meetingId)
    : StateNotifier({}),
      meetingId_(std::move(meetingId)),
      waiting_(waitingRoomParticipantsNotifierProvider(meetingId_)) {
  const auto hear = [this](const StompFrame& frame) { receive(frame); };
  subscriptions_.push_back(channel_->subscribe(WsDestinations::meetingHosts(meetingId_), hear));
  if (authNotifierProvider()->state().user())  // a guest has no queue, but may be a co-host
    subscriptions_.push_back(channel_->subscribe("/user/queue/ring-status", hear));
  // Taken before listening, so that the first notice is compared with the present count and not
  // with 0.
  people_ = room_->state().participants.size();
  subscriptions_.push_back(room_->listen([this](const RoomState& room) {
    if (std::exchange(people_, room.participants.size()) != room.participants.size()) refreshSoon();
  }));
  subscriptions_.push_back(waiting_->listen([this](auto&&) {
    // Whoever waits at the door now is dropped at once, not only when the new list arrives.
    update([this](auto& now) { std::erase_if(now.candidates, std::bind_front(&RingHostNotifier::isAtTheDoor, this)); });
    refreshSoon();  // whoever has gone from there is in the meeting now, or missing again
  }));
}

void RingHostNotifier::refreshSoon() {
  refreshing_.start(800ms, [this] { sync_.reload(); });
}

// Needs a candidate with a `canonicalId`, which load() checks first.
bool RingHostNotifier::isAtTheDoor(const RingCandidate& who) const {
  return std::ranges::count(waiting_->state(), *who.canonicalId, &WaitingParticipant::participantKey);
}

/// A co-host may be a guest, whom the service knows by this alone.
ApiClient::Options RingHostNotifier::asMember() const { return {.chatToken = room_->state().pass().chatToken}; }

Task<Result<>> RingHostNotifier::load(MeetingSync::IsLatest isLatest) {
  update([](auto& now) { now.loading = true; });
  const auto reply = co_await client_->get({"/meetings/{}/ring/candidates", meetingId_}, asMember());
  // An overtaken answer changes nothing, not even `loading`.
  if (!isLatest()) co_return Result<>();
  // A failed reply only ends the loading: the former candidates stay, and so does connection_, so
  // the next load that succeeds still clears out old calls.
  update([&](RingHostState& now) {
    now.loading = false;
    if (!reply) return;
    now.candidates.clear();
    const auto* list = reply->get<ValueList>("candidates");
    for (const Value& item : list ? *list : ValueList()) {
      const auto candidate = RingCandidate::fromJson(item);
      if (candidate && candidate->canonicalId && !isAtTheDoor(*candidate)) now.candidates.push_back(*candidate);
    }
    // How a call ended may have been told while the channel was down: then the service doesn't name it any more.
    if (std::exchange(connection_, sync_.connection()) == sync_.connection()) return;
    // With "7" RINGING and "8" DECLINED in `states`, and no candidate "7" whose reason is RINGING,
    // "7" is erased and "8" stays.
    std::erase_if(now.states, [&](const auto& call) {
      const auto rings = [&](const RingCandidate& who) {
        return who.canonicalId == call.first && who.reason == "RINGING";
      };
      return call.second == "RINGING" && std::ranges::none_of(now.candidates, rings);
    });
  });
  co_return done(reply);
}

Task<Result<>> RingHostNotifier::ring(std::string canonicalId) {
  sync_.heard();
  update([&](auto& now) { now.states[canonicalId] = "RINGING"; });
  const auto reply = co_await client_->post({"/meetings/{}/ring", meetingId_},
                                            ValueMap{{"targets", ValueList{canonicalId}}}, asMember());
  sync_.heard();
  // A status that receive() stored during the request wins: try_emplace() leaves a "DECLINED" as
  // it is.
  update([&](auto& now) {
    if (!reply) now.states.erase(canonicalId);
    if (reply) now.states.try_emplace(canonicalId, "RINGING");  // a list from just before the call has dropped it
  });
  co_return done(reply);
}

Task<Result<>> RingHostNotifier::ringAll() {
  ValueMap whom{{"all", true}};
  // If somebody waits at the door, the ringable candidates are named one by one, since the list
  // leaves out those who wait.
  if (!waiting_->state().empty()) {  // they would be called, too
    ValueList missing;
    for (const auto& who : state().candidates)
      if (who.ringable) missing.push_back(*who.canonicalId);
    whom = ValueMap{{"targets", std::move(missing)}};
  }
  co_return done(co_await client_->post({"/meetings/{}/ring", meetingId_}, std::move(whom), asMember()));
}

void RingHostNotifier::receive(const StompFrame& frame) {
  const Value body = parseJson(frame.body).value_or(Value());
  const auto *event = body.get<std::string>("event"), *id = body.get<std::string>("canonicalId"),
             *status = body.get<std::string>("state");
  if (!event || *event != "RING_STATUS" || !id || !status) return;
  sync_.heard();
  update([&](auto& now) { now.states[*id] = *status; });
  if (*status != "RINGING") sync_.reload();
}

}  // namespace app
