/*
 * Makes up participants with chosen publications, builds a recording scene from them and checks
 * whose tile, focus, sound and shared picture end up in it. The layout is checked apart from that,
 * on scenes filled in by hand, by writing the placed rectangles as text and comparing it.
 */
#include "services/local_recording/recording_scene.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

using namespace app;
using media::Source;

namespace {

struct Sent {
  Source source;
  bool muted = false;
  // When false, the publication is announced but has no track yet.
  bool arrived = true;
};

media::ParticipantPtr person(const std::string& identity, std::vector<Sent> sent, bool speaking = false) {
  auto made = std::make_shared<media::Participant>();
  made->identity = identity;
  made->speaking = speaking;
  for (const auto& [source, muted, arrived] : sent) {
    const bool video = source == Source::camera || source == Source::screen;
    media::Publication publication{.source = source, .isVideo = video, .muted = muted};
    static const std::map<Source, std::string> kNames = {{Source::camera, "camera"},
                                                         {Source::microphone, "microphone"},
                                                         {Source::screen, "screen"},
                                                         {Source::screenAudio, "sound"}};
    // Track ids are made from identity and kind, such as "me-camera", so that the expectations can
    // name them.
    const std::string id = identity + "-" + kNames.at(source);
    if (arrived && video) publication.video = media::VideoTrack::create(id);
    if (arrived && !video) publication.audio = media::AudioTrack::create(id);
    made->publications.push_back(std::move(publication));
  }
  return made;
}

RecordingScene people(int count, bool speakerView = false) {
  RecordingScene scene{.speakerView = speakerView};
  for (int i = 0; i < count; ++i) scene.tiles.push_back({.identity = std::string(1, 'a' + i)});
  return scene;
}

std::string placed(const RecordingScene& scene) {
  std::string text;
  // Rounding to whole pixels keeps fractions such as 628 * 9 / 16 = 353.25 out of the text.
  for (const auto& [tile, x, y, width, height] : layoutRecordingScene(scene)) {
    text += tile.identity + " " + std::to_string(std::lround(x)) + "," + std::to_string(std::lround(y)) + " " +
            std::to_string(std::lround(width)) + "x" + std::to_string(std::lround(height)) + "\n";
  }
  return text;
}

}  // namespace

TEST(RecordingScene, ShowsWhoIsVisibleAndHearsEverybody) {
  const auto me = person("me", {{Source::camera}, {Source::microphone}});
  const auto off = person("off", {{Source::camera, true}, {Source::microphone, true}}, true);
  const auto late = person("late", {{Source::camera, false, false}, {Source::microphone, false, false}});
  const auto hidden = person("hidden", {{Source::microphone}, {Source::screen}, {Source::screenAudio}});
  RecordingSceneInput input{.participants = {me, off, late, hidden},
                            .visible = {me, off, late},
                            .pinnedIdentities = {"late", "nobody"},
                            .speakerView = true};
  const auto scene = buildRecordingScene(input);
  // The pinned "late" moves to the front, while the pinned "nobody" takes part in nothing and gets
  // no tile. The camera of "off" has a track but is muted, so its tile has no picture.
  EXPECT_EQ(scene.tiles, (std::vector<RecordingTile>{
                             {.identity = "late", .displayName = "late"},
                             {.identity = "me", .displayName = "me", .videoTrack = "me-camera"},
                             {.identity = "off", .displayName = "off", .speaking = true, .microphoneMuted = true}}));
  // In speaker view the one who speaks has the focus, even though somebody else is pinned.
  EXPECT_EQ(scene.focusIdentity, "off");
  // Sound doesn't depend on being visible: "hidden" has no tile but is heard twice. Muted
  // microphones and those without a track are left out.
  EXPECT_EQ(scene.audioTracks, (std::vector<std::string>{"me-microphone", "hidden-microphone", "hidden-sound"}));
  EXPECT_FALSE(scene.shareTile);

  input.sharer = hidden;
  EXPECT_EQ(
      buildRecordingScene(input).shareTile,
      (RecordingTile{.identity = "hidden", .displayName = "hidden", .videoTrack = "hidden-screen", .share = true}));
  input.sharer = late;  // their picture hasn't come yet
  EXPECT_FALSE(buildRecordingScene(input).shareTile);
}

TEST(RecordingScene, FindsAPlaceForEveryNumberOfPeople) {
  EXPECT_EQ(placed(people(0)), "");
  EXPECT_EQ(placed(people(1)), "a 14,8 1252x704\n");
  EXPECT_EQ(placed(people(1, true)), placed(people(1)));
  EXPECT_EQ(placed(people(2)), "a 8,183 628x353\nb 644,183 628x353\n");
  // Three columns share 1280 - 4 * 8 = 1248 pixels, 416 each. The last row holds two tiles, 840
  // wide with their gap, and is centred at (1280 - 840) / 2 = 220.
  EXPECT_EQ(placed(people(5)),
            "a 8,65 416x234\nb 432,65 416x234\nc 856,65 416x234\nd 220,421 416x234\ne 644,421 "
            "416x234\n");
  // The grid ends at nine tiles; the tenth person gets none.
  EXPECT_EQ(layoutRecordingScene(people(10)).size(), 9u);

  auto speaker = people(9, true);
  speaker.focusIdentity = "b";
  // The first 31 characters are just the two first lines: the focused tile, then the strip, which
  // starts with "a" again.
  EXPECT_EQ(placed(speaker).substr(0, 31), "b 8,8 1264x552\na 8,568 204x136\n");
  // One large tile and six in the strip, 6 * 204 + 7 * 8 = 1280 wide; two of the nine people
  // aren't shown.
  EXPECT_EQ(layoutRecordingScene(speaker).size(), 7u);

  auto share = people(3, true);
  share.shareTile = {.identity = "s"};
  // A share takes the large place even in speaker view, and the people stand in a column beside
  // it, 149 + 8 = 157 apart.
  EXPECT_EQ(placed(share), "s 8,8 975x704\na 991,8 273x149\nb 991,165 273x149\nc 991,322 273x149\n");
  share.tiles.clear();
  EXPECT_EQ(placed(share), "s 8,8 1264x704\n");
}
