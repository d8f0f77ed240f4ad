/*
 * Covers three decisions that need no window: who stays in view under the user's settings, who of
 * several sharers is on stage, and whether a video fills its tile or is shown whole.
 */
#include "ui/widgets/room/stage/participant_visibility.h"

#include <gtest/gtest.h>

#include "look/people.h"

using namespace app;
using Fit = media::View::Fit;

namespace {

std::string names(const Participants& participants) {
  std::string all;
  for (const auto& participant : participants) all += participant->name;
  return all;
}

TEST(ParticipantVisibility, HidesWhomTheUserHidesButNeverEverybody) {
  auto room = meeting(
      {{.name = "A"}, {.name = "B", .camera = false}, {.name = "C"}, {.name = "D", .camera = false, .isPhone = true}});
  const auto visible = [&](RoomViewPrefs prefs, const std::string& sharer = "") {
    return names(visibleUnderViewPrefs(room, prefs, sharer));
  };
  const std::string b = room[1]->identity;
  EXPECT_EQ(visible({.pinnedIdentities = {b}}), "ABCD");
  EXPECT_EQ(visible({.hideSelfView = true}), "BCD");
  EXPECT_EQ(visible({.hideNonVideo = true}), "ACD");
  // B has no camera but is pinned, and D has none but is on the phone, so both stay. Only A goes,
  // as the user's own view.
  EXPECT_EQ(visible({.pinnedIdentities = {b}, .hideNonVideo = true, .hideSelfView = true}), "BCD");
  room[0] = sharing(room[0], nullptr);
  EXPECT_EQ(visible({.hideSelfView = true}), "ABCD");  // who presents stays
  room = {room[2]};
  EXPECT_EQ(visible({.hideNonVideo = true, .hideSelfView = true}), "C");
  room = meeting({{.name = "A"}});
  // Hiding the only person would leave nobody, so the setting gives way.
  EXPECT_EQ(visible({.hideSelfView = true}), "A");
}

TEST(ParticipantVisibility, ThePreferredOneOfThoseWhoShareIsOnStage) {
  auto room = meeting({{.name = "A"}, {.name = "B"}, {.name = "C"}});
  EXPECT_EQ(activeScreenSharer(room, ""), nullptr);
  room[1] = sharing(room[1], nullptr);
  room[2] = sharing(room[2], nullptr);
  EXPECT_EQ(activeScreenSharer(room, ""), room[1]);
  EXPECT_EQ(activeScreenSharer(room, room[2]->identity), room[2]);
  // A is preferred but shares nothing, so the first who does is taken.
  EXPECT_EQ(activeScreenSharer(room, room[0]->identity), room[1]);
}

TEST(ParticipantVisibility, FillsATileUnlessTooMuchWouldBeLost) {
  // What counts is the smaller ratio divided by the larger, which is the part of the picture that
  // filling would keep. 16:9 in 4:3 keeps .75 and fills; a square in 16:9 keeps .5625 and is shown
  // whole. The limit lies between .64 and .65. A ratio that is missing, zero or infinite fills the
  // tile.
  const struct {
    std::optional<double> video;
    double tile;
    Fit expected;
  } kCases[] = {
      {16. / 9, 4. / 3, Fit::cover}, {9. / 16, 16. / 9, Fit::contain}, {1, 16. / 9, Fit::contain},
      {.65, 1, Fit::cover},          {.64, 1, Fit::contain},           {std::nullopt, 16. / 9, Fit::cover},
      {0, 16. / 9, Fit::cover},      {1. / 0, 1, Fit::cover},
  };
  for (const auto& [video, tile, expected] : kCases)
    EXPECT_EQ(videoFitFor(video, tile), expected) << video.value_or(-1) << " in " << tile;
}

}  // namespace
