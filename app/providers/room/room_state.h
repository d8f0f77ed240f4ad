// Where a meeting's media session stands.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/errors/api_exception.h"
#include "data/models/in_meeting_models.h"
#include "data/models/livekit_models.h"
#include "media/room.h"

namespace app {

/// One value for every phase: what a phase doesn't have is empty or false.
struct RoomState {
  enum class Phase {
    disconnected,
    connecting,
    connected,
    reconnecting,  ///< the connection broke, and the media client is at work on it
    error,         ///< not joined, or over without the user's doing: see `failure`
  };
  Phase phase = Phase::disconnected;
  std::string meetingUuid;  ///< unless disconnected

  // While connected or reconnecting:
  std::shared_ptr<media::Room> room;
  std::optional<LiveKitTokenResponse> token;
  std::vector<media::ParticipantPtr> participants;  ///< the user first; without those who wait to be let in
  std::vector<std::string> screenSharers;           ///< identities, in the order in which they began
  bool recording = false;                           ///< by the service

  // What the user wants. It holds through a lost connection, and can be changed meanwhile.
  bool cameraWanted = false, microphoneWanted = false, screenWanted = false;

  /// What follows from it: ruleFor() in room_failure.h.
  std::optional<ApiException> failure;

  bool isLive() const { return phase == Phase::connected || phase == Phase::reconnecting; }
  /// The user as the others see them; null without a room.
  const media::Participant* self() const { return participants.empty() ? nullptr : participants.front().get(); }

  /// For calls to the service about this meeting.
  MeetingPass pass() const {
    return {.meetingId = meetingUuid, .chatToken = token ? token->chatToken.value_or("") : ""};
  }
  /// Null if there is nobody with that identity.
  media::ParticipantPtr find(const std::string& identity) const;

  // What the others can see and hear now.
  bool isCameraEnabled() const { return isSent(media::Source::camera); }
  bool isMicrophoneEnabled() const { return isSent(media::Source::microphone); }
  bool isScreenShareEnabled() const { return isSent(media::Source::screen); }
  // What the controls and the own tile show.
  bool isCameraEnabledForDisplay() const { return phase != Phase::disconnected && cameraWanted; }
  bool isMicrophoneEnabledForDisplay() const { return phase != Phase::disconnected && microphoneWanted; }

  /// Whether the user may turn on their microphone or camera.
  bool mayPublish(media::Source source) const;

  /// Whose shared screen is shown: the latest. Empty if there is none.
  std::string currentScreenSharer() const { return screenSharers.empty() ? "" : screenSharers.back(); }
  /// The latest person other than the user who shares a screen. Null if there is nobody.
  media::ParticipantPtr otherScreenSharer() const;

  bool operator==(const RoomState&) const = default;

 private:
  bool isSent(media::Source source) const {
    const auto* publication = self() ? self()->find(source) : nullptr;
    return publication && !publication->muted;
  }
};

/// Whether somebody waits to be let in. The service says so in the participant's metadata, a JSON text.
bool isWaiting(const media::Participant& participant);
bool isHost(const media::Participant& participant);
bool isCoHost(const media::Participant& participant);

/// Whether somebody is host or co-host, from the start or since one of the events that made these `coHosts`.
bool isModerator(const media::Participant& participant, const std::set<std::string>& coHosts);

/// Whether the user is the meeting's host, or was made co-host, in this meeting or before.
bool isEffectiveHost(const RoomState& room, const std::set<std::string>& coHosts);

/// Whether the media server knows the user by the name, the role and the permissions of this new token for it.
bool isUpToDate(const media::Participant& self, const std::string& accessToken);

/// Those who share a screen now: first those who did before, in the old order, then the others.
std::vector<std::string> screenSharersAmong(const std::vector<media::ParticipantPtr>& participants,
                                            const std::vector<std::string>& former);

}  // namespace app
