/*
 * Sends requests to others as small JSON packets through the room and turns those that arrive into
 * the state. What was sent is kept for a while in sent_, and follow sends it again once a lost
 * connection is back. The repeat carries the same id, by which receive tells it from a new
 * request.
 */
#include "providers/room/participant_requests_provider.h"

#include "core/utils/json.h"
#include "core/utils/uuid.h"
#include "toolkit/name.h"

using namespace std::chrono_literals;

namespace app {

constexpr const char* kTopic = "request";

using Kind = ParticipantRequest::Kind;

ParticipantRequestsNotifier::ParticipantRequestsNotifier()
    : StateNotifier({}),
      packets_(room_->onData(kTopic, [this](const media::DataPacket& packet) { receive(packet); })),
      phases_(room_->listen([this](const RoomState& room) { follow(room.phase); })) {}

bool ParticipantRequestsNotifier::askAllToStartVideo() {
  for (const auto& participant : room_->state().participants)
    if (!participant->isLocal) askToStartVideo(participant->identity);
  // True also if there was nobody else to ask.
  return isConnected_;
}

bool ParticipantRequestsNotifier::send(Kind kind, const std::string& to) {
  if (room_->state().phase != RoomState::Phase::connected) return false;
  const std::string asked = kind == Kind::startVideo ? "video" : "audio";
  // Older requests count as arrived, which also keeps sent_ short.
  forgetBefore(15s);
  sent_.push_back(
      {toJsonText(ValueMap{{"t", std::string("req")}, {"k", asked}, {"id", randomUuid()}}), to, Clock::now()});
  room_->sendData(kTopic, sent_.back().data, true, {to});
  return true;
}

void ParticipantRequestsNotifier::forgetBefore(std::chrono::seconds age) {
  std::erase_if(sent_, [age](const Sent& request) { return Clock::now() - request.at > age; });
}

/// A lost connection is noticed only after a while, and what was sent meanwhile may be lost with it.
void ParticipantRequestsNotifier::follow(RoomState::Phase phase) {
  const bool wasConnected = std::exchange(isConnected_, phase == RoomState::Phase::connected);
  // Ages are measured when the loss is noticed. A request sent 10 s before that is kept; after an
  // outage of 40 s it is 50 s old and repeated, after 55 s it is 65 s old and dropped.
  if (wasConnected && !isConnected_) forgetBefore(15s);
  if (wasConnected || !isConnected_) return;
  forgetBefore(1min);  // somebody who comes back later doesn't mean them any more
  // The exchange empties sent_, so another loss doesn't repeat the same requests once more.
  for (const Sent& request : std::exchange(sent_, {})) room_->sendData(kTopic, request.data, true, {request.to});
}

void ParticipantRequestsNotifier::receive(const media::DataPacket& packet) {
  const auto sender = room_->state().find(packet.sender);
  // An empty sender stands for the server. A named sender who isn't among the participants can't
  // be checked and is ignored.
  const bool mayAsk = packet.sender.empty() || (sender && isModerator(*sender, coHosts_->state()));
  const Value request = parseJson(packet.data).value_or(Value());
  const auto* type = request.get<std::string>("t");
  const auto* asked = request.get<std::string>("k");
  if (!mayAsk || !type || *type != "req" || !asked || (*asked != "video" && *asked != "audio")) return;
  const auto* id = request.get<std::string>("id");
  // The id is noted before the check below, so a repeat stays unseen even if the user has turned
  // the device off again meanwhile. Requests without an id are all let through.
  if (id && !known_.insert(*id).second) return;  // sent again, though it had arrived
  const bool isVideo = *asked == "video";
  if (isVideo ? room_->state().cameraWanted : room_->state().microphoneWanted) return;  // done already
  set(ParticipantRequest{.requester = sender ? plainName(sender->name) : "",
                         .kind = isVideo ? Kind::startVideo : Kind::unmute});
}

}  // namespace app
