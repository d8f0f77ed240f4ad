// The sheet on which all in a meeting draw: always 16 : 9, as large as there is room.
#pragma once

#include "providers/whiteboard/whiteboard_drawing.h"
#include "services/whiteboard/picture.h"
#include "ui/widgets/common/common.h"

namespace app {

class WhiteboardCanvas : public ui::Custom {
 public:
  explicit WhiteboardCanvas(const std::string& meetingId);
  ui::Size minimum() const override { return {160, 90}; }
  ui::Size natural() const override { return {640, 360}; }
  void layout(const GtkAllocation& area) override;

 private:
  /// The mouse, or a finger.
  using Pointer = const GdkEventSequence*;

  bool handle(GdkEvent* event);
  void press(Pointer pointer, WbPoint at);
  void move(Pointer pointer, WbPoint to);
  void release(Pointer pointer);
  void pinch();
  bool scroll(GdkEvent* event);
  void stretch(const GdkEventTouchpadPinch& event);
  void endShape();

  void paint(cairo_t* cr);
  void showMarks();
  void showOthers(const WbOthers& others);
  void showStroke(const WbMark& stroke);
  void showShape(WbMark shape);
  void showCursor();
  void redraw(const WbOp& mark);
  void redraw(WbPoint from, WbPoint to);  // pixels

  WbPoint toBoard(WbPoint pixel) const { return hand_->viewport->state().toBoard(pixel, size_); }

  const std::shared_ptr<WhiteboardController> board_;
  const std::shared_ptr<WhiteboardDrawing> hand_;
  ui::El surface_;
  ui::Size size_;
  WbPicture picture_;
  WbOthers others_;
  WbMark stroke_;  // the user's own
  WbMark shape_;   // as it would be now

  std::map<Pointer, WbPoint> pointers_;  // which are down, and where
  bool isGesture_ = false;               // of several fingers, until the last one is lifted
  struct Fingers {
    WbPoint middle;
    double spread = 0;
  };
  Fingers fingers_;
  Fingers fingersNow() const;
  double pinchStart_ = 1;
  std::optional<WbPoint> shapeStart_;
};

}  // namespace app
