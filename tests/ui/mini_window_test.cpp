/*
 * Drives the small window that a meeting shrinks into: who gets a tile, when the window shrinks,
 * and what its waiting banner and share button do. The fixture puts a prepared room in place of
 * the real one, opens a window under the care of DesktopPip and then plays with focus and room
 * phase. Later tests open the small views directly and press their buttons with chosen event
 * times.
 */
#include "core/utils/window_activity.h"
#include "look/room.h"
#include "look/screens.h"
#include "support/driver.h"
#include "ui/pages/room/meeting_mini_window.h"
#include "ui/widgets/room/pip_mini_view.h"

namespace app {
namespace {

std::string namesOf(const Participants& participants) {
  std::string names;
  for (const auto& each : participants) names += each->name.substr(0, 1);
  return names;
}

// The user comes first wherever they stand in the list, then the recent speakers in their order,
// then others until there are three. With D, A and E as speakers the result is ADE, as the user's
// own identity takes no second place. An identity that has left the room is passed over.
TEST(MiniTiles, AreTheUserAndWhoeverSpokeLast) {
  const auto everybody = meeting({{"Anna"}, {"Ben"}, {"Carla"}, {"Dilan"}, {"Emil"}});
  const auto identityOf = [&](int index) { return everybody[index]->identity; };
  EXPECT_EQ(namesOf(miniTiles(everybody, {})), "ABC");
  EXPECT_EQ(namesOf(miniTiles(everybody, {identityOf(4)})), "AEB");
  EXPECT_EQ(namesOf(miniTiles(everybody, {identityOf(3), identityOf(0), identityOf(4)})), "ADE");
  EXPECT_EQ(namesOf(miniTiles({everybody[2], everybody[0]}, {identityOf(2)})), "AC");
  EXPECT_EQ(miniTiles({}, {"gone"}).size(), 0u);
}

// A room that is connected from the start. A change of phase keeps its people.
struct OpenRoom : RoomNotifier {
  explicit OpenRoom(int count) { set({.phase = RoomState::Phase::connected, .participants = people(count)}); }
  void become(RoomState::Phase phase) {
    update([&](RoomState& room) { room.phase = phase; });
  }
};

class MeetingInMiniWindow : public testing::Test {
 protected:
  MeetingInMiniWindow() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
    window = driver::open(ui::row(0));
    pip->manage(GTK_WINDOW(window));
    ui::make<MeetingMiniWindow>(ui::Layers::of(window).root().child());
  }
  // The window goes first, and only then what was kept for it is released.
  ~MeetingInMiniWindow() override {
    gtk_widget_destroy(window);
    releaseKept();
  }
  /// Whether the window is the mini window a moment later.
  bool shrinksWithoutFocus() {
    driver::settle();
    driver::giveFocus(window, false);
    // Setting true first makes the false a real change, even if the client already counted as
    // inactive.
    windowActiveProvider()->set(true);
    windowActiveProvider()->set(false);
    // A false result means only that nothing happened within 400 ms, so tests that expect it take
    // at least that long.
    return waitFor([&] { return pip->state(); }, std::chrono::milliseconds(400));
  }

  // Members are set up in this order before the constructor's body runs, so the room is already
  // replaced when the page is built. The subscription must live as long as the fixture, or the
  // replacement ends.
  Subscription room = roomNotifierProvider.replace([] { return std::make_shared<OpenRoom>(3); });
  std::shared_ptr<DesktopPip> pip = desktopPipProvider();
  GtkWidget* window;
};

TEST_F(MeetingInMiniWindow, ClosesWhatLiesOverIt) {
  std::ignore = showAppConfirm(window, {.title = "Leave?", .confirmLabel = "Leave"});
  EXPECT_TRUE(shrinksWithoutFocus());
  EXPECT_TRUE(ui::Layers::of(window).covering().empty());
  ui::Size size;
  gtk_window_get_size(GTK_WINDOW(window), &size.width, &size.height);
  // The window manager resizes in its own time, so the size is asked for again until it fits.
  EXPECT_TRUE(waitFor([&] {
    gtk_window_get_size(GTK_WINDOW(window), &size.width, &size.height);
    return size == ui::Size{330, 500};
  }));
}

TEST_F(MeetingInMiniWindow, WaitsWhileSomethingIsTypedOrMustBeAnswered) {
  std::ignore =
      showAppTextInput(window, {.label = "Name", .maxLength = 50, .title = "Your name", .initialValue = "Anna"});
  EXPECT_FALSE(shrinksWithoutFocus());
  // The window stayed large and the input is still open, so what was typed is not lost.
  EXPECT_EQ(ui::Layers::of(window).covering().size(), 1u);
}

TEST_F(MeetingInMiniWindow, WaitsWhileAnotherWindowOfTheClientIsUsed) {
  GtkWidget* files = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_widget_show(files);
  driver::giveFocus(files, true);
  EXPECT_FALSE(shrinksWithoutFocus());
  gtk_widget_destroy(files);
  EXPECT_TRUE(shrinksWithoutFocus());
}

/// As in the waiting room. Others hear and see whoever is let in.
TEST_F(MeetingInMiniWindow, ComesWhenTheMeetingBeginsForSomebodyWhoHasTurnedAwayBefore) {
  const auto meeting = std::static_pointer_cast<OpenRoom>(roomNotifierProvider());
  meeting->become(RoomState::Phase::connecting);
  EXPECT_FALSE(shrinksWithoutFocus());
  meeting->become(RoomState::Phase::connected);
  // No new change of focus is sent here: the phase alone must bring the mini window.
  EXPECT_TRUE(waitFor([&] { return pip->state(); }));
}

// A waiting room whose queue the test fills by hand; the key of each person is also their name.
struct Door : WaitingRoomParticipantsNotifier {
  using WaitingRoomParticipantsNotifier::WaitingRoomParticipantsNotifier;
  void show(const std::vector<std::string>& names) {
    std::vector<WaitingParticipant> waiting;
    for (const auto& name : names) waiting.push_back({.participantKey = name, .participantName = name});
    set(std::move(waiting));
  }
  std::string names() const {
    std::string names;
    for (const auto& who : state()) names += who.participantKey;
    return names;
  }
};

TEST(MiniWaitingBanner, LetsNobodyInWhoWasNotMeant) {
  setUpScreens("en");
  const auto door = std::make_shared<Door>("standup");
  const auto instead = waitingRoomParticipantsNotifierProvider.replace([&](auto&) { return door; });
  GtkWidget* window = driver::open(ui::make<PipWaitingBanner>("standup"), {330, 400});
  // The time stamp is that of the press itself, which may lie before changes that the client has
  // already shown.
  const auto press = [&](guint32 time) {  // a busy client gets to it late
    driver::click(driver::find(window, "admit"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
    letPass(std::chrono::milliseconds(100));  // the service is quick
  };
  door->show({"Ann"});
  letPass(std::chrono::milliseconds(700));  // by then it has been read
  // Taken before Ben and Cem knock, so that the first press can only have meant Ann. The second,
  // 100 ms later by its stamp, lets nobody in. After a pause of 400 ms a new press counts again
  // and lets in Cem, while Ben goes on waiting.
  guint32 time = driver::now();
  door->show({"Ann", "Ben", "Cem"});
  press(time);
  EXPECT_EQ(door->names(), "BenCem") << "who had knocked just before the press";
  press(time + 100);
  EXPECT_EQ(door->names(), "BenCem") << "a double press";
  letPass(std::chrono::milliseconds(400));
  press(driver::now());
  EXPECT_EQ(door->names(), "Ben") << "whoever goes on briskly";
  gtk_widget_destroy(window);
  releaseKept();
}

/// Under a slow window manager, the window may shrink only after one has begun.
TEST(MiniControls, StopAShare) {
  setUpScreens("en");
  GtkWidget* window = driver::open(miniRoom({.participants = people(2), .state = {.screenWanted = true}}), {330, 400});
  const auto room = roomNotifierProvider();
  driver::click(driver::find(window, "share"));
  EXPECT_TRUE(waitFor([&] { return !room->state().screenWanted; }));
  gtk_widget_destroy(window);
  releaseKept();
}

}  // namespace
}  // namespace app
