// What hands do on the whiteboard: with a mouse, or with fingers.
#include "ui/widgets/room/whiteboard/whiteboard_canvas.h"

#include "bench/measure.h"
#include "look/screens.h"
#include "support/driver.h"

namespace app {
namespace {

// Shows a canvas whose controller is replaced by a plain board with an open session, so that a
// test can set its state directly. Touches go in as GDK events, and what came of them is read from
// the marks in the board's state.
class OnTheCanvas : public driver::UiTest {
 protected:
  struct Board : WhiteboardController {
    using WhiteboardController::set;
    using WhiteboardController::WhiteboardController;
  };
  void SetUp() override {
    setUpScreens("en");
    board->set({.session = WhiteboardSession{.boardUuid = "b", .state = "open"}});
    show(ui::make<WhiteboardCanvas>("sketched"), {1600, 900});
    hand->setTool(WbTool::pen);
  }
  void TearDown() override {
    UiTest::TearDown();
    releaseKept();
  }
  void touch(GdkEventType type, int finger, double x, double y) {
    driver::send(type, gtk_widget_get_window(find("whiteboard")), [&](GdkEvent* event) {
      // The number stands for the finger: events with the same one belong to one touch. It is
      // never a real pointer, and it mustn't be 0, which would be null.
      event->touch.sequence = static_cast<GdkEventSequence*>(GINT_TO_POINTER(finger));
      event->touch.x = x, event->touch.y = y;
    });
  }
  /// Points of each stroke.
  std::vector<std::size_t> strokes() const {
    // For boards with nothing but strokes, since the result of as() is used unchecked.
    std::vector<std::size_t> all;
    for (const WbMark& mark : board->state().marks) all.push_back(mark->as<WbStroke>()->points.size());
    return all;
  }

  std::shared_ptr<Board> board = std::make_shared<Board>("sketched");
  // The order of these members counts: the replacement hands out board, and it has to be in place
  // before anything asks the provider for a controller.
  Subscription boards = whiteboardNotifierProvider.replace([this](auto&) { return board; });
  std::shared_ptr<WhiteboardDrawing> hand = whiteboardDrawingProvider("sketched");
};

TEST_F(OnTheCanvas, OneFingerDrawsAndTwoMoveAndStretchTheBoard) {
  touch(GDK_TOUCH_BEGIN, 1, 400, 300);
  touch(GDK_TOUCH_UPDATE, 1, 500, 300);
  touch(GDK_TOUCH_END, 1, 500, 300);
  EXPECT_EQ(strokes(), std::vector<std::size_t>{2});

  touch(GDK_TOUCH_BEGIN, 2, 400, 300);
  touch(GDK_TOUCH_UPDATE, 2, 410, 300);
  // The second finger takes back the stroke that the first had begun. They are now 200 apart, and
  // after the next move 400, so the zoom has to be 2.
  touch(GDK_TOUCH_BEGIN, 3, 610, 300);  // so it was no stroke
  touch(GDK_TOUCH_UPDATE, 3, 810, 300);
  touch(GDK_TOUCH_END, 2, 410, 300);
  touch(GDK_TOUCH_UPDATE, 3, 820, 400);  // nor does the last of them begin one
  touch(GDK_TOUCH_END, 3, 820, 400);
  EXPECT_EQ(strokes().size(), 1u);
  const WbViewport view = hand->viewport->state();
  EXPECT_NEAR(view.zoom, 2, .01);
  // The point between the fingers was at (410 + 610) / 2 = 510 and has to follow them to (410 +
  // 810) / 2 = 610. Points on the board are fractions of its size, hence the divisions.
  const WbPoint middle = view.toScreen({510. / 1600, 300. / 900}, {1600, 900});
  EXPECT_NEAR(middle.x, 610, 1);
  EXPECT_NEAR(middle.y, 300, 1);

  touch(GDK_TOUCH_BEGIN, 4, 400, 300);
  // A touch that the system breaks off still keeps what was drawn, even if it is a single point.
  touch(GDK_TOUCH_CANCEL, 4, 400, 300);
  EXPECT_EQ(strokes().size(), 2u);
}

TEST_F(OnTheCanvas, NobodysScribbleHoldsUpTheWindowOrHidesWhatOthersDraw) {
  // The points stay in the upper 70 % of the board, so they can't cover the line at .9, by which
  // the test sees whether drawing has got that far.
  const auto scribble = [](int points) {
    WbStroke stroke;
    while (points--) stroke.points.push_back({g_random_double(), g_random_double_range(0, .7)});
    return std::make_shared<const WbOp>(WbOp{.what = stroke});
  };
  const auto line = std::make_shared<const WbOp>(
      WbOp{.what = WbStroke{.color = 0xFF000000, .width = .05, .points = {{0, .9}, {1, .9}}}});
  const auto draw = [&](std::vector<WbMark> marks) { board->set({.session = board->state().session, .marks = marks}); };
  const auto isLineSeen = [&] {
    cairo_surface_t* picture = driver::picture(find("whiteboard"));
    const int row = cairo_image_surface_get_height(picture) * 9 / 10;
    // Looks at one byte of the pixel in column 100, as a pixel has four bytes. The line is black
    // and crosses the whole width, so it is 0 there.
    const bool isBlack =
        cairo_image_surface_get_data(picture)[row * cairo_image_surface_get_stride(picture) + 400] == 0;
    cairo_surface_destroy(picture);
    return isBlack;
  };
  Times times;
  // What others are drawing at the moment has to be there as soon as this returns, whereas
  // finished marks may take up to two minutes further down.
  times.add(window, [&] { board->others->set({.strokes = {scribble(10'000), line}}); });
  EXPECT_TRUE(isLineSeen());
  board->others->set({});
  // Twenty pointers to one and the same scribble of the greatest length. After them come the
  // shorter scribble at index 20 and the line at 21.
  std::vector<WbMark> marks(20, scribble(kMostWbPoints));
  marks.insert(marks.end(), {scribble(10'000), line});
  times.add(window, [&] { draw({marks[20]}); });
  // The long scribbles are put in front of a mark that has already been drawn, so the canvas can't
  // just add to what it has.
  times.add(window, [&] { draw(marks); });
  ASSERT_LT(std::ranges::max(times.all), 1000);
  EXPECT_TRUE(waitFor(isLineSeen, std::chrono::minutes(2)));
}

TEST_F(OnTheCanvas, KeepsWhatWasDrawnWhenItGoesInTheMiddleOfAStroke) {
  touch(GDK_TOUCH_BEGIN, 1, 400, 300);
  touch(GDK_TOUCH_UPDATE, 1, 500, 300);
  // No end of the touch is sent: hiding the canvas alone has to hand over the stroke with both its
  // points.
  gtk_widget_hide(find("whiteboard"));
  EXPECT_EQ(strokes(), std::vector<std::size_t>{2});
}

TEST_F(OnTheCanvas, KeepsTheShapeUnderOnesHandWhenTheBoardCloses) {
  hand->setTool(WbTool::ellipse);
  touch(GDK_TOUCH_BEGIN, 1, 400, 300);
  touch(GDK_TOUCH_UPDATE, 1, 500, 400);
  // The shape has to be on the board as soon as this is set, while the finger is still down. What
  // the same finger does afterwards must not add a second one.
  board->closing->set(1);
  ASSERT_EQ(board->state().marks.size(), 1u);
  EXPECT_EQ(board->state().marks[0]->as<WbShape>()->kind, WbShapeKind::ellipse);
  touch(GDK_TOUCH_UPDATE, 1, 600, 500);
  touch(GDK_TOUCH_END, 1, 600, 500);
  EXPECT_EQ(board->state().marks.size(), 1u);
}

TEST_F(OnTheCanvas, KeepsTheTextThatOneTypesUntilThereIsABoardForIt) {
  // The canvas stands in a row of its own, so that it can be taken away while the window and the
  // text dialogue stay.
  const ui::El place = ui::row(0, {ui::make<WhiteboardCanvas>("sketched").expand(true, true)});
  show(place, {1600, 900});
  hand->setTool(WbTool::text);
  hand->viewport->set({.zoom = 4});
  touch(GDK_TOUCH_BEGIN, 1, 400, 300);
  type("modal-input", "Where");
  place.clear();  // as when the connection is lost, or somebody closes the board
  board->set({});
  ASSERT_TRUE(sees("modal-input"));
  type("modal-input", "Where to?");
  // Without a board Return must neither save nor close the dialogue, or the text would be lost.
  driver::press(window, GDK_KEY_Return);
  EXPECT_FALSE(gtk_widget_is_sensitive(find("save")));
  EXPECT_TRUE(sees("modal-input"));

  // A new board is enough to make saving possible again. The text goes there, though it was begun
  // on another one.
  board->set({.session = WhiteboardSession{.boardUuid = "next", .state = "open"}});
  driver::click(find("save"));
  ASSERT_TRUE(waitFor([&] { return board->state().marks.size() == 1; }));
  const auto* text = board->state().marks[0]->as<WbText>();
  ASSERT_TRUE(text);
  EXPECT_EQ(text->text, "Where to?");
  EXPECT_NEAR(text->at.x, 400. / 1600, .001);  // where one has clicked, though the next board isn't magnified
}

}  // namespace
}  // namespace app
