#include "ui/widgets/room/stage/gallery_order.h"

#include <gtest/gtest.h>

#include "look/people.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

/// Six people, A to F, on pages of two; the first is the user.
struct GalleryOrderTest : testing::Test {
  GalleryOrderTest() { speaks(""); }
  void speaks(const std::string& names) {
    std::vector<PersonSample> people;
    for (const char* name : {"A", "B", "C", "D", "E", "F"})
      people.push_back({.name = name, .camera = false, .speaking = names.find(name) != std::string::npos});
    scene.participants = meeting(people);
  }
  std::string order() {
    std::string names;
    for (const auto& each : gallery.of(scene)) names += each->name;
    return names;
  }
  /// At this time, with the first page or another one in sight. True: ask again later.
  bool look(std::chrono::milliseconds time, size_t page = 0) {
    const auto step = gallery.bringSpeaker(gallery.of(scene), scene, page * 2, 2, start + time);
    return step.lookAgain.has_value();
  }

  GalleryOrder gallery;
  RoomScene scene;
  const GalleryOrder::Clock::time_point start{1h};
};

TEST_F(GalleryOrderTest, BringsWhoGoesOnSpeakingAndNoMoreThanOneInThreeSeconds) {
  speaks("E");
  EXPECT_TRUE(look(0ms));
  EXPECT_TRUE(look(899ms));
  EXPECT_EQ(order(), "ABCDEF");
  EXPECT_FALSE(look(900ms));
  EXPECT_EQ(order(), "AECDBF");  // in the place of the last quiet one; never in the user's
  speaks("D");
  EXPECT_TRUE(look(1000ms));
  EXPECT_TRUE(look(3899ms));
  EXPECT_EQ(order(), "AECDBF");
  EXPECT_FALSE(look(3900ms));
  EXPECT_EQ(order(), "ADCEBF");
}

TEST_F(GalleryOrderTest, LeavesThePageAloneForWhoSpeaksOnItOrIsPinnedAndAfterItWasTurned) {
  speaks("BF");
  EXPECT_FALSE(look(0ms));
  speaks("F");
  EXPECT_TRUE(look(100ms));
  speaks("");
  EXPECT_FALSE(look(500ms));  // it was only a cough
  speaks("F");
  EXPECT_TRUE(look(1100ms));
  gallery.pageTurned(start + 1200ms);
  EXPECT_TRUE(look(3100ms, 1));
  EXPECT_EQ(order(), "ABCDEF");
  EXPECT_FALSE(look(3200ms, 1));
  EXPECT_EQ(order(), "ABCFED");

  scene.pinnedIdentities = {scene.participants[2]->identity, scene.participants[4]->identity};
  EXPECT_EQ(order(), "CEABFD");
  speaks("D");
  EXPECT_TRUE(look(10s));
  EXPECT_FALSE(look(20s));
  EXPECT_EQ(order(), "CEABFD");
}

}  // namespace
