// bench-whiteboard: what a board with 5,000 strokes costs. Times of the page are those of its thread.
#include "bench/measure.h"
#include "look/screens.h"
#include "ui/widgets/room/whiteboard/whiteboard_canvas.h"
#include "whiteboard/sketcher.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

constexpr int kStrokes = 5000;

/// The longest time in which the main loop would not have answered a click.
class LongestWait {
 public:
  LongestWait() { next(); }
  double milliseconds = 0;

 private:
  void next() {
    const gint64 start = g_get_monotonic_time();
    timer_.start(1ms, [this, start] {
      milliseconds = std::max(milliseconds, ::milliseconds(start) - 1);
      next();
    });
  }
  Timer timer_;
};

}  // namespace

int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  PracticeServer server;
  EnvConfig::runtime.insert({{"API_BASE_URL", server.api()}, {"WS_BASE_URL", server.realtime()}});
  setUpScreens("en");
  Sketcher ben(server, "ben"), anna(server, "anna");
  ben.board->open();
  waitFor([&] { return ben.board->state().isOpen() && anna.board->state().isOpen(); }, 5s);
  server.act("fill", {{"meeting", "stand-up"}, {"strokes", kStrokes}});
  waitFor([&] { return anna.marks().size() >= kStrokes && ben.marks().size() >= kStrokes; }, 20s);  // they look again

  const double before = memoryInUse();
  const auto late = std::make_shared<WhiteboardController>("stand-up", anna.dependencies());
  {
    const gint64 start = g_get_monotonic_time();
    const LongestWait loading;
    waitFor([&] { return late->state().marks.size() >= kStrokes; }, 20s);
    std::printf("who comes late sees all after %.0f ms; a click waits for %.0f ms at most\n", milliseconds(start),
                loading.milliseconds);
  }
  std::vector<double> ways;
  for (int i = 0; i < 50; ++i) {
    const std::size_t count = ben.marks().size();
    const gint64 start = g_get_monotonic_time();
    anna.draw({i / 50., .1}, {i / 50., .9});
    waitFor([&] { return ben.board->state().marks.size() > count; }, 5s);
    ways.push_back(milliseconds(start));
  }
  std::ranges::sort(ways);
  std::printf("a stroke is with the others after %.0f ms, the slowest of 50 %.0f ms\n", ways[25], ways.back());
  {
    const LongestWait storing;
    const gint64 start = g_get_monotonic_time();
    await(anna.board->store());
    std::printf("stored after %.0f ms; a click waits for %.0f ms at most\n", milliseconds(start), storing.milliseconds);
  }

  const auto hand = std::make_shared<WhiteboardDrawing>(late);
  const auto boards = whiteboardNotifierProvider.replace([&](auto&) { return late; });
  const auto hands = whiteboardDrawingProvider.replace([&](auto&) { return hand; });
  GtkWidget* window = driver::open(ui::make<WhiteboardCanvas>("stand-up"), {1600, 900});
  driver::settle();
  std::printf("memory: %.0f MB more than without\n", memoryInUse() - before);

  Times moves, ends, pans, zooms;
  hand->setTool(WbTool::pen);
  hand->beginStroke({.1, .5});
  for (int i = 0; i < 200; ++i) moves.add(window, [&] { hand->extendStroke({.1 + i * .004, .5 + i % 7 * .01}); });
  ends.add(window, [&] { hand->endStroke(); });
  moves.print("a move of the pen");
  ends.print("the end of a stroke");
  const auto view = hand->viewport;
  for (int i = 0; i < 100; ++i) pans.add(window, [&] { view->set(view->state().pannedBy({3, 2}, {1600, 900})); });
  pans.print("a step of panning");
  for (int i = 0; i < 100; ++i) zooms.add(window, [&] { hand->zoomBy(i < 50 ? 1.02 : .98); });
  zooms.print("a step of zooming");
  gtk_widget_destroy(window);
  for (Sketcher* each : {&anna, &ben}) await(each->room->disconnect());
  releaseKept();
}
