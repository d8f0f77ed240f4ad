// What the user's hand does on a meeting's whiteboard: the tool, the stroke on its way, the part that is seen.
//
//   hand_ = whiteboardDrawingProvider(meetingId);
//   hand_->beginStroke(from), hand_->extendStroke(to), hand_->endStroke();
#pragma once

#include "providers/whiteboard/whiteboard_provider.h"
#include "services/whiteboard/viewport.h"

namespace app {

/// Its state is what is chosen in the toolbar. Nothing is drawn if the user isn't allowed to draw.
class WhiteboardDrawing : public StateNotifier<WbToolState> {
 public:
  explicit WhiteboardDrawing(const std::string& meetingId) : WhiteboardDrawing(whiteboardNotifierProvider(meetingId)) {}
  explicit WhiteboardDrawing(std::shared_ptr<WhiteboardController> board);

  void setTool(WbTool tool);
  void setColor(std::uint32_t color);
  void setWidth(double width);

  // With the pen, the highlighter or the eraser.
  void beginStroke(WbPoint at);
  void extendStroke(WbPoint to);
  void endStroke();
  void cancelStroke();

  void addShape(WbShapeKind kind, WbPoint a, WbPoint b);
  void addText(const std::string& text, WbPoint at);
  void undo();                                 ///< takes away the latest mark of the user's own
  void sendCursor(std::optional<WbPoint> to);  ///< none: it has left the board

  void zoomBy(double factor);
  void fitToContent();
  void resetView() { viewport->set({}); }

  const std::shared_ptr<ValueNotifier<WbViewport>> viewport = std::make_shared<ValueNotifier<WbViewport>>();
  /// Null while nothing is drawn.
  const std::shared_ptr<ValueNotifier<WbMark>> localStroke = std::make_shared<ValueNotifier<WbMark>>();

 private:
  using Clock = std::chrono::steady_clock;

  void follow(const WhiteboardState& board);
  void splitStroke();
  void eraseAlong(WbPoint from, WbPoint to);
  void sendPreview(bool isLast);
  void point(std::optional<WbPoint> to);

  const std::shared_ptr<WhiteboardController> board_;
  std::string boardUuid_;
  std::int64_t epoch_ = 0;
  std::size_t sentPoints_ = 0;
  std::optional<WbPoint> eraser_;  // where it was last
  Clock::time_point previewed_, pointed_;
  Subscription following_, closing_;
};
inline Provider<WhiteboardDrawing, std::string> whiteboardDrawingProvider;

}  // namespace app
