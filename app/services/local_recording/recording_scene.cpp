/*
 * Turns the state of a meeting into a flat scene, and the scene into rectangles on a canvas of
 * 1280 x 720. buildRecordingScene() picks tracks, puts pinned people first and chooses the focus.
 * layoutRecordingScene() then hands the scene to one of three layouts, which read nothing but the
 * scene and the constants below. Each layout cuts the list of tiles at its end, so the order made
 * while building decides who is seen.
 */
#include "services/local_recording/recording_scene.h"

#include <algorithm>
#include <span>

namespace app {
namespace {

constexpr double kWidth = 1280, kHeight = 720, kGap = 8, kShape = 16. / 9;
constexpr double kColumn = 281;  // beside a shared screen
constexpr double kBand = 144;    // below the speaker
constexpr std::size_t kMostInGrid = 9, kMostBeside = 6;

// Takes the first publication of this source that has video and isn't muted. Without one the tile
// still exists, with an empty videoTrack.
RecordingTile tileOf(const media::Participant& participant, media::Source source) {
  RecordingTile tile{.identity = participant.identity,
                     .displayName = participant.name.empty() ? participant.identity : participant.name};
  for (const auto& publication : participant.publications) {
    if (publication.source != source || !publication.video || publication.muted) continue;
    tile.videoTrack = publication.video->id();
    break;
  }
  return tile;
}

/// A row in the middle of the canvas.
void placeRow(std::span<const RecordingTile> tiles, double y, double width, double height,
              std::vector<PlacedTile>& placed) {
  // Two tiles of 416 with a gap of 8 take 840, so the row starts at (1280 - 840) / 2 = 220.
  double x = (kWidth - (tiles.size() * width + (tiles.size() - 1) * kGap)) / 2;
  for (const auto& tile : tiles) {
    placed.push_back({tile, x, y, width, height});
    x += width + kGap;
  }
}

// Needs shareTile to be set. The screen takes the full width if there are no other tiles, which
// also keeps count below from being 0.
std::vector<PlacedTile> besideShare(const RecordingScene& scene) {
  const double inner = kHeight - 2 * kGap;
  if (scene.tiles.empty()) return {{*scene.shareTile, kGap, kGap, kWidth - 2 * kGap, inner}};
  const double share = kWidth - kColumn - 3 * kGap;
  std::vector<PlacedTile> placed = {{*scene.shareTile, kGap, kGap, share, inner}};
  const std::size_t count = std::min(scene.tiles.size(), kMostBeside);
  // Up to four tiles get the height of 16:9, about 149. Six would not fit so: they get (720 - 7 *
  // 8) / 6, about 111.
  const double height = std::min((kColumn - 2 * kGap) / kShape, (kHeight - (count + 1) * kGap) / count);
  for (std::size_t i = 0; i < count; ++i) {
    placed.push_back({scene.tiles[i], share + 2 * kGap, kGap + i * (height + kGap), kColumn - kGap, height});
  }
  return placed;
}

// Needs at least two tiles: the first is taken out for the stage, and the width of the rest is
// divided by their number.
std::vector<PlacedTile> aboveStrip(const RecordingScene& scene) {
  auto others = scene.tiles;
  auto focus = std::ranges::find(others, scene.focusIdentity, &RecordingTile::identity);
  // A focus that is no longer among the tiles falls back to the first one.
  if (focus == others.end()) focus = others.begin();
  const double stage = kHeight - kBand - 3 * kGap;
  std::vector<PlacedTile> placed = {{*focus, kGap, kGap, kWidth - 2 * kGap, stage}};
  others.erase(focus);
  others.resize(std::min(others.size(), kMostBeside));
  const double height = kBand - kGap;
  // The strip is 136 high, so a tile is at most about 242 wide. Six of them shrink to (1280 - 7 *
  // 8) / 6 = 204.
  const double width = std::min(height * kShape, (kWidth - (others.size() + 1) * kGap) / others.size());
  placeRow(others, stage + 2 * kGap, width, height, placed);
  return placed;
}

std::vector<PlacedTile> inGrid(const RecordingScene& scene) {
  std::vector<PlacedTile> placed;
  const std::span tiles(scene.tiles.data(), std::min(scene.tiles.size(), kMostInGrid));
  if (tiles.empty()) return placed;
  // Five tiles make 3 columns and (5 + 2) / 3 = 2 rows, the second with two tiles in its middle.
  const std::size_t columns = tiles.size() == 1 ? 1 : tiles.size() <= 4 ? 2 : 3;
  const std::size_t rows = (tiles.size() + columns - 1) / columns;
  const double row = (kHeight - (rows + 1) * kGap) / rows;
  // Either the width or the height of a cell limits the tile. With five, 416 / (16 / 9) = 234 is
  // less than the row's 348, and placing them adds half the difference, 57, above.
  const double height = std::min((kWidth - (columns + 1) * kGap) / columns / kShape, row);
  for (std::size_t i = 0; i < rows; ++i) {
    const auto inRow = tiles.subspan(i * columns, std::min(columns, tiles.size() - i * columns));
    placeRow(inRow, kGap + i * (row + kGap) + (row - height) / 2, height * kShape, height, placed);
  }
  return placed;
}

}  // namespace

RecordingScene buildRecordingScene(const RecordingSceneInput& input) {
  RecordingScene scene{.speakerView = input.speakerView};
  const auto add = [&](const media::Participant& participant) {
    auto& tile = scene.tiles.emplace_back(tileOf(participant, media::Source::camera));
    const auto* microphone = participant.find(media::Source::microphone);
    tile.speaking = participant.speaking;
    // Somebody without a microphone counts as muted.
    tile.microphoneMuted = !microphone || microphone->muted;
  };
  // Two passes keep the order of the gallery within the pinned and within the others.
  for (const bool pinned : {true, false}) {
    for (const auto& participant : input.visible) {
      const auto& pins = input.pinnedIdentities;
      const bool isPinned = std::ranges::find(pins, participant->identity) != pins.end();
      if (isPinned == pinned) add(*participant);
    }
  }
  if (input.sharer) {
    auto share = tileOf(*input.sharer, media::Source::screen);
    share.share = true;
    // A sharer whose screen has no running video leaves shareTile empty, and the people get the
    // whole canvas.
    if (!share.videoTrack.empty()) scene.shareTile = std::move(share);
  }
  if (input.speakerView && !scene.tiles.empty()) {
    // If several speak, the first tile wins, so a pinned speaker comes before the others.
    const auto speaker = std::ranges::find(scene.tiles, true, &RecordingTile::speaking);
    scene.focusIdentity = (speaker == scene.tiles.end() ? scene.tiles.begin() : speaker)->identity;
  }
  // Goes through everybody in the room, not just the visible, and takes sound of every source.
  for (const auto& participant : input.participants) {
    for (const auto& publication : participant->publications) {
      if (publication.audio && !publication.muted) scene.audioTracks.push_back(publication.audio->id());
    }
  }
  return scene;
}

std::vector<PlacedTile> layoutRecordingScene(const RecordingScene& scene) {
  if (scene.shareTile) return besideShare(scene);
  // Somebody alone goes to the grid even in the speaker view, as aboveStrip() needs a second tile.
  return scene.speakerView && scene.tiles.size() > 1 ? aboveStrip(scene) : inGrid(scene);
}

}  // namespace app
