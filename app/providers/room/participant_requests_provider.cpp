#include "providers/room/participant_requests_provider.h"

#include "core/utils/json.h"
#include "toolkit/name.h"

namespace app {

constexpr const char* kTopic = "request";

using Kind = ParticipantRequest::Kind;

ParticipantRequestsNotifier::ParticipantRequestsNotifier()
    : StateNotifier({}),
      packets_(room_->onData(kTopic, [this](const media::DataPacket& packet) { receive(packet); })) {}

bool ParticipantRequestsNotifier::send(Kind kind, const std::vector<std::string>& to) {
  if (room_->state().phase != RoomState::Phase::connected) return false;
  const std::string asked = kind == Kind::startVideo ? "video" : "audio";
  room_->sendData(kTopic, toJsonText(ValueMap{{"t", std::string("req")}, {"k", asked}}), true, to);
  return true;
}

void ParticipantRequestsNotifier::receive(const media::DataPacket& packet) {
  const auto sender = room_->state().find(packet.sender);
  const bool mayAsk = packet.sender.empty() || (sender && isModerator(*sender, coHosts_->state()));
  const Value request = parseJson(packet.data).value_or(Value());
  const auto* type = request.get<std::string>("t");
  const auto* asked = request.get<std::string>("k");
  if (!mayAsk || !type || *type != "req" || !asked || (*asked != "video" && *asked != "audio")) return;
  set(ParticipantRequest{.requester = sender ? plainName(sender->name) : "",
                         .kind = *asked == "video" ? Kind::startVideo : Kind::unmute});
}

}  // namespace app
