// Colleagues who sketch something together while they talk: whole clients, used through their windows.
// build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

using namespace std::chrono_literals;

/// In Ben's meeting, with a pen.
struct Sketcher : Person {
  Sketcher(PracticeServer& server, const char* name) : Person(server) {
    fill("name", name);
    fill("password", "practice\n");
    reaches("/home");
    follow("zunaro://join/stand-up");
    sees("Audio & Video Settings");
    press("join");
    sees("leave");
    seesNoMore("joining");
  }
  void choose(const std::string& inMenu) {
    press("more");
    press(inMenu);
  }
  void draw(std::vector<std::string> way) {
    way.insert(way.begin(), "draw");
    ask(std::move(way));
  }
  /// Whether there is ink at a place of the board, before long.
  bool seesInk(const char* x, const char* y, bool isThere = true) {
    return waitFor([&] { return (ask({"ink at", x, y}) != app::Value("#fdfdfd")) == isThere; }, 5s);
  }
};

class Whiteboard : public testing::Test {
 protected:
  /// Right after joining, the realtime channel may not be there yet, and the host is told so.
  void open() {
    for (bool isOpen = false; !isOpen;) {
      ben.choose("Open Whiteboard");
      isOpen = waitFor([&] { return ben.ask({"sees", "whiteboard"}) == app::Value(true); }, 1s);
    }
  }

  PracticeServer server;
  Sketcher anna{server, "anna"}, ben{server, "ben"};
};

TEST_F(Whiteboard, IsDrawnOnByAll) {
  open();
  anna.sees("whiteboard");
  anna.draw({"0.2", "0.2", "0.4", "0.2"});
  ben.draw({"0.2", "0.6", "0.3", "0.6", "0.4", "0.6"});
  for (Sketcher* each : {&anna, &ben}) {
    SCOPED_TRACE(each == &anna ? "Anna" : "Ben");
    EXPECT_TRUE(each->seesInk("0.3", "0.2"));
    EXPECT_TRUE(each->seesInk("0.3", "0.6"));
  }
  anna.keep("whiteboard-01-anna"), ben.keep("whiteboard-01-ben");
  ben.choose("Close Whiteboard");
  anna.seesNoMore("whiteboard"), ben.seesNoMore("whiteboard");
}

}  // namespace
