// What a local recording shows of a meeting, and where: the shared screen, or the people in a grid, or the speaker
// above a strip of the others. Plain functions, called anew for every picture.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "media/room.h"

namespace app {

struct RecordingSceneInput {
  std::vector<media::ParticipantPtr> participants;  // everybody in the room
  std::vector<media::ParticipantPtr> visible;       // those whom the gallery shows
  media::ParticipantPtr sharer;                     // whose screen is on stage, or null
  std::vector<std::string> pinnedIdentities;
  bool speakerView = false;
};

struct RecordingTile {
  std::string identity, displayName;
  std::string videoTrack;  // its id; empty for a tile without a picture
  bool share = false, speaking = false, microphoneMuted = false;
  bool operator==(const RecordingTile&) const = default;
};

struct RecordingScene {
  std::vector<RecordingTile> tiles;
  std::optional<RecordingTile> shareTile;
  bool speakerView = false;
  std::string focusIdentity;             // whom the large tile shows in the speaker view
  std::vector<std::string> audioTracks;  // ids of all that is heard
  bool operator==(const RecordingScene&) const = default;
};

/// On a canvas of 1280 x 720, from the top left corner.
struct PlacedTile {
  RecordingTile tile;
  double x = 0, y = 0, width = 0, height = 0;
};

RecordingScene buildRecordingScene(const RecordingSceneInput& input);

/// In the order in which they are drawn. Not everybody has room; but everybody is heard.
std::vector<PlacedTile> layoutRecordingScene(const RecordingScene& scene);

}  // namespace app
