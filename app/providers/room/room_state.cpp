/*
 * Answers questions about a meeting from its state or from single participants: who shares a
 * screen, who has which role, what the user may send. A role can come from the token, from the
 * text of a participant's metadata, or from the set of co-hosts that the caller hands in. Nothing
 * that is passed in gets changed.
 */
#include "providers/room/room_state.h"

#include <algorithm>

#include "core/utils/json.h"
#include "core/utils/pattern.h"
#include "toolkit/name.h"

namespace app {

media::ParticipantPtr RoomState::find(const std::string& identity) const {
  const auto found = std::ranges::find(participants, identity, &media::Participant::identity);
  return found == participants.end() ? nullptr : *found;
}

media::ParticipantPtr RoomState::otherScreenSharer() const {
  // The latest stands last, hence the walk from the back. Identities whose participant is gone are
  // passed over: with {a, me, b} and b gone, the result is a.
  for (auto identity = screenSharers.rbegin(); identity != screenSharers.rend(); ++identity)
    if (auto sharer = find(*identity); sharer && !sharer->isLocal) return sharer;
  return nullptr;
}

bool RoomState::mayPublish(media::Source source) const {
  // The token's host flag outweighs the permissions. Without participants there is nobody to ask
  // about, and the answer is yes.
  return (token && token->host) || !self() || self()->permissions.allows(source);
}

// The metadata may be any text, so it is searched instead of parsed.
bool isWaiting(const media::Participant& participant) {
  static const Pattern mark(R"("waitingRoom"\s*:\s*true)");
  return mark.isIn(participant.metadata);
}

bool isHost(const media::Participant& participant) {
  // The quote right before host keeps "cohost" from matching.
  static const Pattern mark(R"("role"\s*:\s*"host")");
  return mark.isIn(participant.metadata);
}

bool isCoHost(const media::Participant& participant) {
  static const Pattern mark(R"("role"\s*:\s*"cohost")");
  return mark.isIn(participant.metadata);
}

bool isModerator(const media::Participant& participant, const std::set<std::string>& coHosts) {
  return isHost(participant) || isCoHost(participant) || coHosts.contains(participant.identity);
}

bool isEffectiveHost(const RoomState& room, const std::set<std::string>& coHosts) {
  if (!room.token) return false;
  return room.token->host || coHosts.contains(room.token->participantId.value_or("")) ||
         (room.self() && isCoHost(*room.self()));
}

bool isUpToDate(const media::Participant& self, const std::string& accessToken) {
  const Value claims = claimsOf(accessToken);
  const Value* grants = claims.at("video");
  if (!grants) return true;  // it says nothing
  const auto *name = claims.get<std::string>("name"), *metadata = claims.get<std::string>("metadata");
  const auto* mayPublish = grants->get<bool>("canPublish");
  const auto* sources = grants->get<ValueList>("canPublishSources");
  // A missing canPublish counts as true, and a missing or empty list allows each source. With true
  // and ["microphone"] the camera is refused, so a user whom the server still lets send it isn't
  // up to date.
  const auto allows = [&](const char* source) {
    return (!mayPublish || *mayPublish) &&
           (!sources || sources->empty() || std::ranges::count(*sources, Value(source)));
  };
  // Holds just the new metadata, so that both sides are read by the same rules. Without any, it
  // stands for neither role.
  const media::Participant now{.metadata = metadata ? *metadata : ""};
  using media::Source;
  return (!name || plainName(*name) == self.name) && isHost(self) == isHost(now) && isCoHost(self) == isCoHost(now) &&
         self.permissions.allows(Source::microphone) == allows("microphone") &&
         self.permissions.allows(Source::camera) == allows("camera") &&
         self.permissions.allows(Source::screen) == allows("screen_share");
}

std::vector<std::string> screenSharersAmong(const std::vector<media::ParticipantPtr>& participants,
                                            const std::vector<std::string>& former) {
  std::vector<std::string> sharing;
  for (const auto& participant : participants) {
    const auto* screen = participant->find(media::Source::screen);
    if (screen && !screen->muted) sharing.push_back(participant->identity);
  }
  std::vector<std::string> order;
  const auto add = [&](const std::string& identity) {
    // Leaves out who shares no longer, and who is already in. With former {c, a, b} and {a, c, d}
    // sharing now, the order becomes {c, a, d}.
    if (std::ranges::count(sharing, identity) && !std::ranges::count(order, identity)) order.push_back(identity);
  };
  std::ranges::for_each(former, add);
  std::ranges::for_each(sharing, add);
  return order;
}

}  // namespace app
