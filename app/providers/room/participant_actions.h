// What the user may do with somebody in the meeting, or with themselves: the rules of every menu and button that
// offers it. ui/widgets/room/stage/participant_menu.h shows them and carries them out.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "data/models/meeting_model.h"
#include "providers/preferences/room_view_prefs_provider.h"
#include "providers/room/local_recording_room_provider.h"
#include "providers/room/room_state.h"

namespace app {

/// Each says what will be, never "the other way round": what was chosen holds, whatever has changed meanwhile.
enum class ParticipantAction {
  // oneself
  muteMyAudio,
  unmuteMyAudio,
  stopMyVideo,
  startMyVideo,
  blurBackground,
  removeBlur,
  openVideoEffects,
  hideSelfView,
  showSelfView,
  rename,
  changePicture,
  // everybody
  pin,
  unpin,
  // others
  mute,
  unmute,  ///< telephones only: others decide themselves what is heard of them
  askToUnmute,
  stopVideo,
  askToStartVideo,
  chat,
  makeCoHost,
  revokeCoHost,
  allowLocalRecording,
  revokeLocalRecording,
  remove,
};

struct OfferedAction {
  ParticipantAction action{};
  bool enabled = true;
  bool operator==(const OfferedAction&) const = default;
};

/// Everything that the rules depend on.
struct ParticipantActionFacts {
  RoomState room;
  std::set<std::string> coHosts;
  RoomViewPrefs prefs;
  LocalRecordingRoomState recordings;
  std::optional<MeetingModel> meeting;
  bool isSignedIn = false, isBlurred = false;
  bool planHasCoHosts = false, planHasLocalRecording = false, hasBackgrounds = false;
};

/// None if there is nothing to choose. An action that isn't `enabled` explains why somebody stays silent or unseen.
std::optional<OfferedAction> microphoneAction(const media::Participant& target, const ParticipantActionFacts& facts);
std::optional<OfferedAction> cameraAction(const media::Participant& target, const ParticipantActionFacts& facts);

/// Whether the user may rename themselves.
bool mayRename(const ParticipantActionFacts& facts);

/// In groups that belong together, none of them empty.
std::vector<std::vector<OfferedAction>> participantActions(const media::Participant& target,
                                                           const ParticipantActionFacts& facts);

/// The id under which chat, roles and rights know somebody. Telephones usually have none.
std::optional<std::string> chatIdOf(const media::Participant& participant);
/// The same, but only if the service has told it: nobody else can be written to.
std::optional<std::string> toldChatIdOf(const media::Participant& participant);

}  // namespace app
