// Colleagues who sketch something together while they talk: whole clients, used through their windows.
// build/pictures/ keeps what they saw.
#include "data/datasources/whiteboard_remote_datasource.h"
#include "support/device.h"
#include "support/person.h"

namespace {

/// In Ben's meeting, with a pen.
struct Sketcher : Person {
  // Returns with the person already in the meeting, so a test can go straight to the board.
  Sketcher(PracticeServer& server, const char* name) : Person(server) {
    signIn(name);
    join("stand-up");
  }
  void choose(const std::string& inMenu) {
    press("more");
    press(inMenu);
  }
  // The way is x and y in turn, as text: "0.2", "0.2", "0.4", "0.2" is a level line from x 0.2 to
  // x 0.4.
  void draw(std::vector<std::string> way) {
    way.insert(way.begin(), "draw");
    ask(std::move(way));
  }
  /// Whether there is ink at a place of the board, before long.
  bool seesInk(const char* x, const char* y, bool isThere = true) {
    // Whatever differs from #fdfdfd counts as ink, in any colour. With `isThere` false it waits
    // for the ink to go, so an eraser or an undo gets its time too.
    return waitFor([&] { return (ask({"ink at", x, y}) != app::Value("#fdfdfd")) == isThere; });
  }
};

class Whiteboard : public testing::Test {
 protected:
  /// Right after joining, the realtime channel may not be there yet, and the host is told so.
  void open() {
    // Asks once and gives the answer of this moment, because the waitFor below does the repeating.
    const auto sees = [&](const char* what) { return ben.ask({"sees", what}) == app::Value(true); };
    constexpr const char* kNotYet = "Connecting to realtime channel...";
    ben.choose("Open Whiteboard");
    EXPECT_TRUE(waitFor([&] {
      // An attempt made too early is lost, so the menu entry is chosen again, but only after the
      // notice has gone: otherwise the same notice would count for the next attempt.
      if (sees(kNotYet)) ben.seesNoMore(kNotYet), ben.choose("Open Whiteboard");
      return sees("whiteboard");
    }));
  }

  // Can be used before Carla has joined: while `carla` is null her part passes. The checks do not
  // stop the test, and each names the person and the place.
  void allSeeInk(const char* x, const char* y, bool isThere = true) {
    EXPECT_TRUE(anna.seesInk(x, y, isThere)) << "Anna at " << x << ", " << y;
    EXPECT_TRUE(ben.seesInk(x, y, isThere)) << "Ben at " << x << ", " << y;
    EXPECT_TRUE(!carla || carla->seesInk(x, y, isThere)) << "Carla at " << x << ", " << y;
  }
  // The account has to exist before she signs in. She opens nothing herself: a board that is
  // already open has to appear in her window.
  void letCarlaJoin() {
    server.act("account", {{"username", "carla"}, {"firstName", "Carla"}, {"lastName", "Nunes"}});
    carla = std::make_unique<Sketcher>(server, "carla");
    carla->sees("whiteboard");
  }

  // Declared before the people and therefore destroyed after them, so their clients still have a
  // server while they shut down.
  PracticeServer server;
  Sketcher anna{server, "anna"}, ben{server, "ben"};
  std::unique_ptr<Sketcher> carla;
};

// One long walk in which each part builds on the ink before it, so a stroke that is moved or added
// can change what a later check finds. The lines lie at heights of their own: Anna's at 0.2, Ben's
// at 0.6, Carla's at 0.9.
TEST_F(Whiteboard, ServesAMeetingFromItsOpeningToTheStoredPicture) {
  ben.ask({"size", "1600", "1000"});  // room for all tools
  ben.windowBecomes("1600x1000");
  open();
  anna.sees("whiteboard");
  anna.draw({"0.2", "0.2", "0.4", "0.2"});
  ben.draw({"0.2", "0.6", "0.3", "0.6", "0.4", "0.6"});
  allSeeInk("0.3", "0.2");
  allSeeInk("0.3", "0.6");
  letCarlaJoin();
  allSeeInk("0.3", "0.2");
  allSeeInk("0.3", "0.6");
  carla->draw({"0.2", "0.9", "0.4", "0.9"});
  allSeeInk("0.3", "0.9");
  anna.keep("whiteboard-01-anna"), ben.keep("whiteboard-01-ben"), carla->keep("whiteboard-01-carla");

  anna.press("text");
  anna.draw({"0.6", "0.2", "0.6", "0.2"});
  anna.sees("Add text");
  anna.type("Where to?");
  anna.keep("whiteboard-02-text");
  anna.press("Add");
  anna.seesNoMore("Add text");
  anna.press("highlighter");
  anna.draw({"0.6", "0.22", "0.8", "0.22"});
  allSeeInk("0.78", "0.22");

  anna.press("eraser");
  // Crosses Ben's line at (0.3, 0.6), which has to stay because Anna is no host. The next way
  // crosses her own at (0.3, 0.2), which has to go.
  anna.draw({"0.3", "0.5", "0.3", "0.7"});  // Ben's
  anna.draw({"0.3", "0.1", "0.3", "0.3"});  // her own
  allSeeInk("0.3", "0.2", false);
  allSeeInk("0.3", "0.6");
  // Carla's only line, at 0.9, and Ben's, at 0.6, go. Anna's highlighter at 0.22 stays, although
  // it was drawn after both of them.
  carla->press("undo"), ben.press("undo");  // each their own
  allSeeInk("0.3", "0.9", false);
  allSeeInk("0.3", "0.6", false);
  allSeeInk("0.78", "0.22");
  ben.draw({"0.2", "0.7", "0.4", "0.7"});
  allSeeInk("0.3", "0.7");

  // What nobody can read does no harm.
  for (const char* bytes : {"00ff7b", "7b7d", "5b5d", "7b2274223a2273222c226964223a317d"})
    for (const char* topic : {"wb", "wb.live"})
      server.act("member/send", {{"user", "Mira Holm"}, {"topic", topic}, {"bytes", bytes}});
  // Valid marks from the same member, after the bytes above: they show that the clients still read
  // what she sends.
  server.act("member/draw", {{"user", "Mira Holm"}, {"count", 20}});
  allSeeInk("0.205", "0.015");
  ben.press("zoom-in"), ben.press("zoom-in");
  // Two steps of 1.25 make 1.25 x 1.25 = 1.5625, shown as 156%.
  ben.sees("156%");
  ben.press("zoom");
  ben.keep("whiteboard-03-fitted");

  ben.press("who-draws");
  anna.sees("Only hosts can draw on this board");
  anna.keep("whiteboard-04-only-hosts");
  ben.press("clear-participants");
  ben.sees("Clear participants' drawings?");
  ben.keep("whiteboard-05-question");
  ben.press("confirm");
  ben.seesNoMore("Clear participants' drawings?");
  // The highlighter is Anna's and goes with the participants' ink; the line at 0.7 belongs to Ben,
  // the host, and stays.
  for (Sketcher* each : {&anna, carla.get()}) {
    EXPECT_TRUE(each->seesInk("0.78", "0.22", false));
    EXPECT_TRUE(each->seesInk("0.3", "0.7"));
  }

  ben.press("leave");
  ben.press("end-meeting");
  ben.reaches("/home");
  ben.press("Meetings");
  ben.press("Previous");
  ben.press("Show details");
  ben.press("session");
  ben.sees("save-board-image");
  ben.keep("whiteboard-06-next-day");
  ben.press("view-board");
  ben.sees("stored-whiteboard");
  ben.keep("whiteboard-07-stored");
}

TEST_F(Whiteboard, IsStoredBeforeTheTimeLimitEndsTheMeeting) {
  open();
  anna.sees("whiteboard");
  anna.draw({"0.2", "0.2", "0.4", "0.2"});
  // Leaves little time: the second stroke below is drawn only after the notice of the ending, so
  // the last store has to include it.
  server.act("meeting/end-after", {{"seconds", 9}});  // sooner than a board is stored otherwise
  anna.sees("ending");
  anna.draw({"0.2", "0.4", "0.4", "0.4"});
  server.act("member/draw", {{"user", "Mira Holm"}});  // whose client stores nothing
  ben.reaches("/home");

  Device device(server.api());
  device.signIn("ben");
  const auto boards = await(app::WhiteboardRemoteDatasource(device.client).listBoards("stand-up")).value();
  ASSERT_EQ(boards.size(), 1u);
  // Anna's two strokes and the one of Mira Holm: 2 + 1 = 3. The last of them has to be stored by
  // somebody else's client.
  EXPECT_EQ(boards[0].opCount, 3);
}

TEST_F(Whiteboard, IsReachedByKeyboardInASmallWindow) {
  ben.ask({"size", "900", "600"});
  ben.windowBecomes("900x600");
  open();
  ben.reach("pen");
  std::set<std::string> reached;
  // Reads the focus before each Tab, so the pen is the first entry. The set drops repeats, and the
  // order of the tools is not checked.
  for (int i = 0; i < 14; ++i) {
    const auto focus = ben.ask({"focus"});
    reached.insert(*focus.as<std::string>());
    ben.ask({"key", "Tab"});
  }
  for (const char* tool : {"pen", "highlighter", "shapes", "text", "eraser", "pan", "color", "width", "more-tools"})
    EXPECT_TRUE(reached.contains(tool)) << tool;
  ben.keep("whiteboard-08-small");

  for (const auto& [button, entry, picture] : {std::tuple("shapes", "Ellipse", "whiteboard-09-shapes"),
                                               std::tuple("more-tools", "Clear board", "whiteboard-10-more")}) {
    ben.reach(button);
    ben.ask({"key", "Return"});
    ben.sees(entry);
    ben.keep(picture);
    ben.ask({"key", "Escape"});
    ben.seesNoMore(entry);
    // After Escape the focus has to be back on the button that opened the menu, or somebody
    // without a mouse would lose their place.
    EXPECT_EQ(ben.ask({"focus"}), app::Value(button));
  }
}

}  // namespace
