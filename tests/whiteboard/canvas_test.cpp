// What hands do on the whiteboard: with a mouse, or with fingers.
#include "ui/widgets/room/whiteboard/whiteboard_canvas.h"

#include "look/screens.h"
#include "support/driver.h"

namespace app {
namespace {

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
    board->set({});  // nothing is to be stored
    releaseKept();
  }
  void touch(GdkEventType type, int finger, double x, double y) {
    driver::send(type, gtk_widget_get_window(find("whiteboard")), [&](GdkEvent* event) {
      event->touch.sequence = static_cast<GdkEventSequence*>(GINT_TO_POINTER(finger));
      event->touch.x = x, event->touch.y = y;
    });
  }
  /// Points of each stroke.
  std::vector<std::size_t> strokes() const {
    std::vector<std::size_t> all;
    for (const WbMark& mark : board->state().marks) all.push_back(mark->as<WbStroke>()->points.size());
    return all;
  }

  std::shared_ptr<Board> board = std::make_shared<Board>("sketched");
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
  touch(GDK_TOUCH_BEGIN, 3, 610, 300);  // so it was no stroke
  touch(GDK_TOUCH_UPDATE, 3, 810, 300);
  touch(GDK_TOUCH_END, 2, 410, 300);
  touch(GDK_TOUCH_UPDATE, 3, 820, 400);  // nor does the last of them begin one
  touch(GDK_TOUCH_END, 3, 820, 400);
  EXPECT_EQ(strokes().size(), 1u);
  const WbViewport view = hand->viewport->state();
  EXPECT_NEAR(view.zoom, 2, .01);
  const WbPoint middle = view.toScreen({510. / 1600, 300. / 900}, {1600, 900});
  EXPECT_NEAR(middle.x, 610, 1);
  EXPECT_NEAR(middle.y, 300, 1);

  touch(GDK_TOUCH_BEGIN, 4, 400, 300);
  touch(GDK_TOUCH_CANCEL, 4, 400, 300);
  EXPECT_EQ(strokes().size(), 2u);
}

TEST_F(OnTheCanvas, KeepsWhatWasDrawnWhenItGoesInTheMiddleOfAStroke) {
  touch(GDK_TOUCH_BEGIN, 1, 400, 300);
  touch(GDK_TOUCH_UPDATE, 1, 500, 300);
  gtk_widget_hide(find("whiteboard"));
  EXPECT_EQ(strokes(), std::vector<std::size_t>{2});
}

}  // namespace
}  // namespace app
