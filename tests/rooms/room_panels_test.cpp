/*
 * Drives one notifier through a chain of calls and compares its list of open panels after them.
 * Each step starts from what the last one left, so the order matters.
 */
#include "providers/room/room_panels.h"

#include <gtest/gtest.h>

using namespace app;
using enum RoomPanel;

namespace {

using Open = std::vector<RoomPanel>;
// With no double-click window, the quick toggle of settings after the loop counts as a separate
// click and closes it.
constexpr std::chrono::milliseconds kNoDoubleClicks(0);

TEST(RoomPanels, MakeRoomForEachOther) {
  RoomPanelsNotifier panels("", kNoDoubleClicks);
  const auto open = [&] { return panels.state().open; };
  EXPECT_FALSE(panels.closeAll());
  for (const RoomPanel panel : {participants, info, options, chat, settings}) {
    panels.toggle(panel);
    EXPECT_EQ(open(), Open{panel});  // alone
  }
  panels.toggle(settings);
  EXPECT_EQ(open(), Open{});

  // What the meeting's information led to stands beside it; chat, people and settings give way.
  panels.open(info);
  panels.openBeside(chat);
  EXPECT_EQ(open(), (Open{info, chat}));
  panels.openBeside(settings, "audio");
  EXPECT_EQ(open(), (Open{info, settings}));
  panels.close(settings);
  EXPECT_EQ(open(), Open{info});
  // The result tells whether anything was open: true here because info was, false on the fresh
  // notifier above.
  EXPECT_TRUE(panels.closeAll());
  EXPECT_EQ(open(), Open{});
}

TEST(RoomPanels, OpenWithADoubleClick) {
  // An hour's window makes the second toggle part of a double click, so chat stays open.
  RoomPanelsNotifier panels("", std::chrono::hours(1));
  panels.toggle(chat);
  panels.toggle(chat);
  EXPECT_TRUE(panels.state().isOpen(chat));
}

}  // namespace
