/*
 * Builds the screens of a meeting whose whiteboard already has drawings on it, and of the list of
 * stored whiteboards. whiteboard() puts a board of its own in the provider's place, fills it with
 * marks, other people's drawing and a view, and only then makes the room, so the page finds all of
 * it from the start. Entries differ in the BoardSample they hand over and in the button that
 * press() clicks afterwards.
 */
#include "look/whiteboard.h"

#include <cmath>

#include "look/room.h"
#include "look/sample_server.h"
#include "providers/whiteboard/whiteboard_drawing.h"
#include "support/driver.h"
#include "ui/widgets/meetings/details/whiteboards_section.h"

using namespace app;

namespace {

// Makes set() public, so whiteboard() can put in a whole state without a server.
struct SampleBoard : WhiteboardController {
  using WhiteboardController::set;
  using WhiteboardController::WhiteboardController;
};

WbMark mark(const std::string& id, decltype(WbOp::what) what) {
  return std::make_shared<const WbOp>(WbOp{.id = id, .by = "me", .what = std::move(what)});
}

// Makes 101 points from x = 0.1 to x = 0.1 + 100 * 0.003 = 0.4, a little over two and a half waves
// around y. A height of 0 gives a straight line, which is how plan() makes its highlighter stroke.
WbStroke wave(std::uint32_t color, double y, double height, WbStrokeTool tool = WbStrokeTool::pen) {
  WbStroke stroke{.color = color, .width = tool == WbStrokeTool::pen ? 0.004 : 0.03, .tool = tool};
  for (int i = 0; i <= 100; ++i) stroke.points.push_back({0.1 + i * 0.003, y + height * std::sin(i / 6.)});
  return stroke;
}

/// A plan, as people draw one while they talk.
std::vector<WbMark> plan() {
  const auto box = [](double x, double y, std::uint32_t color) {
    return WbShape{.color = color, .a = {x, y}, .b = {x + 0.18, y + 0.16}};
  };
  const auto note = [](double x, double y, const char* text) {
    return WbText{.color = 0xFF2B2B2B, .at = {x, y}, .text = text};
  };
  // The numbers fit together: the first box ends at x = 0.1 + 0.18 = 0.28 and the second begins at
  // 0.42, so the arrow from 0.29 to 0.41 lies between them, at half their height: 0.15 + 0.08 =
  // 0.23.
  return {mark("1", box(0.1, 0.15, 0xFF2563EB)),
          mark("2", note(0.13, 0.205, "Lobby")),
          mark("3", box(0.42, 0.15, 0xFF2563EB)),
          mark("4", note(0.45, 0.205, "Meeting")),
          mark("5", WbShape{.color = 0xFF2B2B2B, .kind = WbShapeKind::arrow, .a = {0.29, 0.23}, .b = {0.41, 0.23}}),
          mark("6", WbShape{.color = 0xFFE11D48, .kind = WbShapeKind::ellipse, .a = {0.7, 0.12}, .b = {0.9, 0.34}}),
          mark("7", note(0.735, 0.205, "What if it rains?")),
          mark("8", wave(0xFF16A34A, 0.6, 0.05)),
          mark("9", note(0.12, 0.76, "Ship it on Friday")),
          mark("10", wave(0xFFF59E0B, 0.78, 0, WbStrokeTool::highlighter))};
}

struct BoardSample {
  bool isModerator = true, allowsAll = true;
  WbViewport view = {};
};

ui::El whiteboard(const BoardSample& sample) {
  const auto board = std::make_shared<SampleBoard>("standup");
  // Has to come before room(), or the page would get the provider's usual board. It is behind a
  // shared pointer so that the handler below can end it.
  const auto instead =
      std::make_shared<Subscription>(whiteboardNotifierProvider.replace([board](auto&) { return board; }));
  board->set({.session = WhiteboardSession{.boardUuid = "b", .state = "open", .allowAllDraw = sample.allowsAll},
              .marks = plan(),
              .isModerator = sample.isModerator,
              .canUndo = true});
  // The id goes on after the ten of plan(), so no two marks share one.
  board->others->set({{mark("11", wave(0xFF7C3AED, 0.5, 0.02))},
                      {{"ben", "Lucas Meyer", {0.4, 0.48}, true}, {"carla", "Sofía Herrera", {0.66, 0.6}, false}}});
  const auto hand = whiteboardDrawingProvider("standup");
  hand->viewport->set(sample.view);
  const ui::El page = room({.participants = people(3), .whiteboard = true});
  // Ends the replacement with the page, so the next screen can put in its own board. The handler
  // also holds on to hand until then.
  ui::on(page, "destroy", [instead, hand] { *instead = {}; });
  return page;
}

// Shows two sections, one below the other. The first gets two boards, and the second of these has
// no title, image or date, so the list is also seen with fields left out. For "refused" no answer
// is set here.
ui::El storedBoards() {
  sampleServer().answers["/meetings/sketched/whiteboards"] =
      R"({"whiteboards":[{"id":1,"title":"Plan","opCount":12,"hasImage":true,"createdAt":"2026-12-24T10:30:00Z"},
                         {"id":2,"opCount":1}]})";
  return ui::column(16, {ui::make<WhiteboardsSection>("sketched"), ui::make<WhiteboardsSection>("refused")})
      .margin(24, 24);
}

/// Not every window has room for it.
auto press(const char* id) {
  // Keeps only the pointer, not a copy of the text, so id has to be a literal or something else
  // that lives as long as the screen. Without such a button nothing is clicked and the plain board
  // stays.
  return [id](GtkWidget* window) {
    if (GtkWidget* found = driver::find(window, id)) driver::click(found);
  };
}

}  // namespace

std::vector<Screen> whiteboardScreens() {
  return {{"whiteboard", [] { return whiteboard({}); }},
          {"whiteboard-zoomed", [] { return whiteboard({.view = {.zoom = 1.5, .origin = {0, 0.05}}}); }},
          {"whiteboard-guest", [] { return whiteboard({.isModerator = false}); }},
          {"whiteboard-read-only", [] { return whiteboard({.isModerator = false, .allowsAll = false}); }},
          {"whiteboard-colors", [] { return whiteboard({}); }, press("color")},
          {"whiteboard-widths", [] { return whiteboard({}); }, press("width")},
          {"whiteboard-shapes", [] { return whiteboard({}); }, press("shapes")},
          {"whiteboard-more", [] { return whiteboard({}); }, press("more-tools")},
          {"whiteboard-style", [] { return whiteboard({}); }, press("style")},
          {"whiteboards-stored", [] { return storedBoards(); }},
          {"whiteboard-clear", [] { return whiteboard({}); }, press("clear-board")}};
}
