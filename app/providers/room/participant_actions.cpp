/*
 * Decides from a snapshot of facts which actions are offered for one participant; it carries none
 * of them out. participantActions picks the rules for oneself or for somebody else, and both sets
 * begin with the same microphone and camera rules. Whoever lacks a right sees the action left out
 * or, where the reason is worth showing, disabled. The ids used for chat and roles are worked out
 * here too.
 */
#include "providers/room/participant_actions.h"

#include "core/utils/pattern.h"

namespace app {

using enum ParticipantAction;
using media::Source;
using Group = std::vector<OfferedAction>;

// Searches the metadata as plain text instead of parsing it, so the id is taken as written,
// without unescaping. An empty id doesn't match and gives none.
std::optional<std::string> toldChatIdOf(const media::Participant& participant) {
  static const Pattern entry(R"re("chatId"\s*:\s*"([^"]+)")re");
  return entry.find(participant.metadata, 1);
}

// What the service told wins; otherwise the id is derived from the identity: "guest-ab1" gives
// "g:ab1", and "42-x" gives "u:42". A plain "42" without the hyphen gives none.
std::optional<std::string> chatIdOf(const media::Participant& participant) {
  static const Pattern guest("^guest-(.+)$");
  static const Pattern user("^([0-9]+)-");
  if (auto id = toldChatIdOf(participant)) return id;
  if (const auto id = guest.find(participant.identity, 1)) return "g:" + *id;
  if (const auto id = user.find(participant.identity, 1)) return "u:" + *id;
  return std::nullopt;
}

// A source that isn't sent at all counts as off, just like a muted one.
static bool isOn(const media::Participant& participant, Source source) {
  const auto* sent = participant.find(source);
  return sent && !sent->muted;
}

std::optional<OfferedAction> microphoneAction(const media::Participant& target, const ParticipantActionFacts& facts) {
  if (target.isLocal) {
    // For oneself the wish decides, not the track, so the menu offers the opposite of what the
    // user last asked for.
    if (facts.room.microphoneWanted) return OfferedAction{muteMyAudio};
    return OfferedAction{unmuteMyAudio, facts.room.mayPublish(Source::microphone)};
  }
  if (!isEffectiveHost(facts.room, facts.coHosts)) return std::nullopt;
  if (isOn(target, Source::microphone)) return OfferedAction{mute};
  // Reached only when the target is silent. A telephone can be unmuted directly and has no
  // publishing right to look at, so the action stays enabled.
  if (target.isPhone) return OfferedAction{unmute};
  return OfferedAction{askToUnmute, target.permissions.allows(Source::microphone)};
}

std::optional<OfferedAction> cameraAction(const media::Participant& target, const ParticipantActionFacts& facts) {
  if (target.isLocal) {
    if (facts.room.cameraWanted) return OfferedAction{stopMyVideo};
    return OfferedAction{startMyVideo, facts.room.mayPublish(Source::camera)};
  }
  if (!isEffectiveHost(facts.room, facts.coHosts) || target.isPhone) return std::nullopt;
  if (isOn(target, Source::camera)) return OfferedAction{stopVideo};
  return OfferedAction{askToStartVideo, target.permissions.allows(Source::camera)};
}

static Group mediaActions(const media::Participant& target, const ParticipantActionFacts& facts) {
  Group group;
  if (const auto offered = microphoneAction(target, facts)) group.push_back(*offered);
  if (const auto offered = cameraAction(target, facts)) group.push_back(*offered);
  return group;
}

static bool mayChat(const media::Participant& target, const ParticipantActionFacts& facts) {
  if (!chatIdOf(target)) return false;
  // While the meeting isn't known, chat counts as open to everybody.
  const std::string policy = facts.meeting ? facts.meeting->chatPermission : "EVERYONE";
  return isEffectiveHost(facts.room, facts.coHosts) || policy == "EVERYONE" ||
         (policy == "HOSTS_ONLY" && isModerator(target, facts.coHosts));
}

// While the meeting isn't known, renaming is allowed to everybody, not only to hosts.
bool mayRename(const ParticipantActionFacts& facts) {
  return isEffectiveHost(facts.room, facts.coHosts) || !facts.meeting || facts.meeting->allowParticipantRename;
}

static std::vector<Group> ownActions(const media::Participant& self, const ParticipantActionFacts& facts) {
  Group effects, view, name;
  // Removing a blur is offered even without backgrounds, so that somebody who is blurred can get
  // rid of it.
  if (facts.isBlurred || facts.hasBackgrounds) effects.push_back({facts.isBlurred ? removeBlur : blurBackground});
  effects.push_back({openVideoEffects});
  view = {{facts.prefs.isPinned(self.identity) ? unpin : pin},
          {facts.prefs.hideSelfView ? showSelfView : hideSelfView}};
  if (facts.isSignedIn) name.push_back({changePicture});
  if (mayRename(facts)) name.push_back({rename});
  return {mediaActions(self, facts), effects, view, name};
}

static std::vector<Group> actionsWith(const media::Participant& other, const ParticipantActionFacts& facts) {
  Group everyday = mediaActions(other, facts), role, recording, removal;
  if (mayChat(other, facts)) everyday.push_back({chat});
  everyday.push_back({facts.prefs.isPinned(other.identity) ? unpin : pin});

  const auto chatId = chatIdOf(other);
  // True only if there is a chat id, which is why chatId may be dereferenced further down.
  const bool hasRole = chatId && !isHost(other) && !other.isPhone;
  const bool isAssisting = isModerator(other, facts.coHosts);
  const bool isMeetingHost = facts.room.token && facts.room.token->host;
  // Goes by the token's host flag and not by isEffectiveHost, so co-hosts can't hand out the role.
  // Revoking doesn't need the plan: a role that somebody already has can still be taken back.
  if (isMeetingHost && hasRole && (isAssisting || facts.planHasCoHosts))
    role.push_back({isAssisting ? revokeCoHost : makeCoHost});
  if (isEffectiveHost(facts.room, facts.coHosts)) {
    if (hasRole && facts.planHasLocalRecording)
      recording.push_back({facts.recordings.permitted.contains(*chatId) ? revokeLocalRecording : allowLocalRecording});
    removal.push_back({remove});
  }
  return {everyday, role, recording, removal};
}

std::vector<Group> participantActions(const media::Participant& target, const ParticipantActionFacts& facts) {
  auto groups = target.isLocal ? ownActions(target, facts) : actionsWith(target, facts);
  // When a guest looks at somebody else, for instance, role, recording and removal are empty, and
  // only the everyday group is left.
  std::erase_if(groups, [](const Group& group) { return group.empty(); });
  return groups;
}

}  // namespace app
