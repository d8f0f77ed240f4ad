/*
 * Takes one RoomViewPrefsNotifier through pin, fit and self-view toggles and checks that reset
 * brings back the default state.
 */
#include "providers/preferences/room_view_prefs_provider.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(RoomViewPrefs, PinsKeepTheirOrderAndAllEndsWithTheMeeting) {
  RoomViewPrefsNotifier view;
  view.togglePin("a");
  view.togglePin("b");
  // The second toggle took a out; this one appends it behind b, which gives b, a.
  view.togglePin("a");
  view.togglePin("a");
  EXPECT_EQ(view.state().pinnedIdentities, (std::vector<std::string>{"b", "a"}));
  view.toggleFit("a");
  EXPECT_TRUE(view.state().hasFlippedFit("a"));
  view.toggleFit("a");
  EXPECT_FALSE(view.state().hasFlippedFit("a"));
  view.toggleHideSelfView();
  view.reset();
  EXPECT_EQ(view.state(), RoomViewPrefs());
}

}  // namespace
}  // namespace app
