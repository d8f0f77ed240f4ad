/*
 * Opens the side panels of a meeting room in a GTK window and checks whether they stand beside the
 * meeting, lie above it or fill the window. A test shows the room, opens panels through the state
 * of roomPanelsProvider("standup") and measures the widgets, which it finds by name. Changes of
 * window size and text size take effect over several turns of the main loop, so measurements
 * follow settle() or stand in waitFor().
 */
#include "look/room.h"
#include "look/screens.h"
#include "providers/room/room_panels.h"
#include "support/driver.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_panel.h"

using namespace app;
using namespace driver;

namespace {

struct RoomPanelDock : UiTest {
  static void SetUpTestSuite() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
  }
  // Width alone tells the two layouts apart: a panel under 360 pixels counts as docked. A missing
  // panel gives false too, so a test that expects false has to make sure first that the panel is
  // there.
  bool isBeside() {
    GtkWidget* panel = find("meeting-info");
    return panel && gtk_widget_get_allocated_width(panel) < 360;
  }
};

constexpr ui::Size kWide{1280, 720}, kNarrow{700, 500};

TEST_F(RoomPanelDock, MakesWayWhileThereIsNoRoomBesideTheMeeting) {
  show(room({.participants = people(2)}), kWide);
  roomPanelsProvider("standup")->open(RoomPanel::info);
  settle();
  EXPECT_TRUE(isBeside());
  resize(kNarrow);
  EXPECT_FALSE(find("meeting-info"));  // it doesn't suddenly cover the meeting
  resize(kWide);
  EXPECT_TRUE(isBeside());
}

TEST_F(RoomPanelDock, IsWideOnlyWhileTheTextIsLarge) {
  const auto setTextSize = [](double factor) {
    // The setting counts in 1024ths of a dot per inch: a factor of 1.5 gives 96 * 1024 * 1.5 =
    // 147456. It holds for the whole process, so the test has to end with factor 1.
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * PANGO_SCALE * factor), nullptr);
  };
  show(room({.participants = people(2)}), kWide);
  roomPanelsProvider("standup")->open(RoomPanel::participants);
  ASSERT_TRUE(sees("participants-panel"));
  const auto width = [&] { return gtk_widget_get_allocated_width(find("participants-panel")); };
  settle();
  const int usual = width();
  setTextSize(1.5);
  EXPECT_TRUE(waitFor([&] { return width() > usual; }));
  setTextSize(1);
  EXPECT_TRUE(waitFor([&] { return width() == usual; })) << width() << ", not " << usual;
}

TEST_F(RoomPanelDock, OpensPanelsAboveTheMeetingInANarrowWindow) {
  ui::windowSize()->set(kNarrow);
  show(room({.participants = people(2)}), kNarrow);
  const auto panels = roomPanelsProvider("standup");
  panels->toggle(RoomPanel::info);
  EXPECT_TRUE(sees("meeting-info"));
  settle();
  EXPECT_FALSE(isBeside());
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(gone("meeting-info"));
  EXPECT_FALSE(panels->state().isOpen(RoomPanel::info));
  panels->toggle(RoomPanel::info);
  EXPECT_TRUE(sees("meeting-info"));
  panels->closeAll();
  // There is no settle() after closeAll(), so the new panel comes while the old one is still
  // leaving. Exactly this one has to be docked once the window is wide.
  panels->open(RoomPanel::info);  // before the first has gone
  settle();
  resize(kWide);
  EXPECT_TRUE(waitFor([&] { return isBeside(); }));
}

TEST_F(RoomPanelDock, GivesADirectChatAllOfANarrowWindow) {
  ui::windowSize()->set(kNarrow);
  show(room({.participants = people(2)}), kNarrow);
  const auto panels = roomPanelsProvider("standup");
  const auto fillsWindow = [&] {
    GtkWidget* chat = find("chat-panel");
    return chat && ui::Size{gtk_widget_get_allocated_width(chat), gtk_widget_get_allocated_height(chat)} == kNarrow;
  };
  panels->open(RoomPanel::chat);
  ASSERT_TRUE(sees("chat-panel"));
  settle();
  EXPECT_FALSE(fillsWindow());
  // The panel stays the same, and only its content turns into a chat with one person. That alone
  // has to stretch it from part of the window to the full 700 by 500.
  openChatWith("standup", "u:2");
  EXPECT_TRUE(waitFor(fillsWindow));
  click(find("panel-close"));
  EXPECT_TRUE(gone("chat-panel"));
  EXPECT_TRUE(panels->state().open.empty());
}

}  // namespace
