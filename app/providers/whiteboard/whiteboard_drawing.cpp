/*
 * Turns pen input into marks on the board. Between beginStroke and endStroke a stroke grows as an
 * unfinished op in localStroke, while its new points go out as live previews; endStroke hands it
 * to the board as a mark. The eraser goes through the same calls, but erases along the way.
 * Changes of the board arrive in follow, which drops an unfinished stroke when it no longer
 * belongs there.
 */
#include "providers/whiteboard/whiteboard_drawing.h"

#include <algorithm>
#include <cmath>

#include "core/utils/text.h"
#include "services/whiteboard/ink.h"

using namespace std::chrono_literals;

namespace app {

constexpr auto kPreviewPause = 50ms;
constexpr double kStep = 0.0015;  // of the board on the screen; shorter ones make no difference
constexpr double kDot = 0.0005;
constexpr int kHighlighterFactor = 4;

/// The view stays where marks count, but a pen that is down may leave it.
static WbPoint withinReach(WbPoint point) {
  // The upper limit leaves room for the second point that endStroke puts kDot to the right of a
  // single one.
  const auto near = [](double at) { return std::clamp(at, -kFurthestWbPoint, kFurthestWbPoint - 2 * kDot); };
  return {near(point.x), near(point.y)};
}

WhiteboardDrawing::WhiteboardDrawing(std::shared_ptr<WhiteboardController> board)
    : StateNotifier({}), board_(std::move(board)) {
  following_ = board_->listen([this](const WhiteboardState& state) { follow(state); });
  closing_ = board_->closing->listen([this](int) { splitStroke(); });
  follow(board_->state());
}

void WhiteboardDrawing::follow(const WhiteboardState& board) {
  const std::string boardUuid = board.session ? board.session->boardUuid : "";
  const bool isNew = std::exchange(boardUuid_, boardUuid) != boardUuid;
  const bool isCleared = std::exchange(epoch_, board.epoch) != board.epoch;
  if (isNew) resetView();
  // A stroke begun on another board, before the epoch changed or while drawing was still allowed
  // must not be finished now.
  if (isNew || isCleared || !board.canDraw()) cancelStroke();
}

void WhiteboardDrawing::setTool(WbTool tool) {
  update([&](WbToolState& now) { now.tool = tool; });
}
void WhiteboardDrawing::setColor(std::uint32_t color) {
  update([&](WbToolState& now) { now.color = color; });
}
void WhiteboardDrawing::setWidth(double width) {
  update([&](WbToolState& now) { now.width = width; });
}

void WhiteboardDrawing::beginStroke(WbPoint at) {
  if (!board_->state().canDraw()) return;
  if (state().tool == WbTool::eraser) {
    eraser_ = at;
    return eraseAlong(at, at);
  }
  const bool isHighlighter = state().tool == WbTool::highlighter;
  sentPoints_ = 0;
  localStroke->set(std::make_shared<const WbOp>(
      board_->draft(WbStroke{.color = state().color,
                             .width = state().width * (isHighlighter ? kHighlighterFactor : 1),
                             .tool = isHighlighter ? WbStrokeTool::highlighter : WbStrokeTool::pen,
                             .points = {withinReach(at)}})));
}

void WhiteboardDrawing::extendStroke(WbPoint to) {
  // Goes by eraser_ and not by the chosen tool, so a change of tool halfway doesn't affect what
  // the pen is doing.
  if (eraser_) {
    eraseAlong(*eraser_, to);
    eraser_ = to;
    return;
  }
  if (!localStroke->state()) return;
  to = withinReach(to);
  const auto& points = localStroke->state()->as<WbStroke>()->points;
  const double way = std::hypot(to.x - points.back().x, to.y - points.back().y);
  // The step is measured on the screen: at zoom 3 a move of 0.0005 on the board is enough. A
  // stroke with kMostWbPoints stops growing, but can still be ended.
  if (way * viewport->state().zoom < kStep || points.size() >= kMostWbPoints) return;
  // Published ops are const and shared, so a longer copy replaces the old one, which stays intact
  // for whoever still holds it.
  WbOp longer = *localStroke->state();
  std::get<WbStroke>(longer.what).points.push_back(to);
  localStroke->set(std::make_shared<const WbOp>(std::move(longer)));
  if (Clock::now() - previewed_ >= kPreviewPause) sendPreview(false);
}

void WhiteboardDrawing::endStroke() {
  eraser_.reset();
  if (!localStroke->state()) return;
  WbOp stroke = *localStroke->state();
  auto& points = std::get<WbStroke>(stroke.what).points;
  // A tap leaves a single point; a second one close by makes it a line short enough to look like a
  // dot.
  if (points.size() < 2) points.push_back({points[0].x + kDot, points[0].y});
  const WbPoint end = points.back();
  board_->perform(std::move(stroke));
  // Must come before localStroke is cleared, since the preview takes the op's id from it. The
  // cursor is sent after that, so that it no longer says drawing.
  sendPreview(true);
  localStroke->set(nullptr);
  point(end);
}

/// What is drawn so far becomes a mark, and the pen goes on.
void WhiteboardDrawing::splitStroke() {
  // Holds on to the stroke, as endStroke clears localStroke; the next one starts at its last point
  // and leaves no gap.
  const WbMark stroke = localStroke->state();
  if (!stroke) return;
  endStroke();
  beginStroke(stroke->as<WbStroke>()->points.back());
}

void WhiteboardDrawing::cancelStroke() {
  eraser_.reset();
  localStroke->set(nullptr);
}

/// Only with what is new in the stroke; the last one just says that it has ended.
void WhiteboardDrawing::sendPreview(bool isLast) {
  // Needs an unfinished stroke: there is no check for null here.
  const WbOp& op = *localStroke->state();
  WbLivePacket packet{
      .id = op.id, .stroke = *op.as<WbStroke>(), .startIndex = std::int64_t(sentPoints_), .done = isLast};
  auto& points = packet.stroke.points;
  if (isLast) {
    packet.startIndex = 0;
    points.clear();
  } else {
    // With 3 points sent and 5 drawn, startIndex is 3, the first 3 are cut off, the other 2 go out
    // and sentPoints_ becomes 5.
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(std::exchange(sentPoints_, points.size())));
    previewed_ = Clock::now();
  }
  board_->sendLive(packet.toText());
}

void WhiteboardDrawing::addShape(WbShapeKind kind, WbPoint a, WbPoint b) {
  if (!board_->state().canDraw()) return;
  board_->perform(board_->draft(
      WbShape{.color = state().color, .width = state().width, .kind = kind, .a = withinReach(a), .b = withinReach(b)}));
}

void WhiteboardDrawing::addText(const std::string& text, WbPoint at) {
  const std::string words = trimmed(text);
  if (!board_->state().canDraw() || words.empty()) return;
  board_->perform(board_->draft(
      WbText{.color = state().color, .size = WbToolState::textSize, .at = withinReach(at), .text = words}));
}

void WhiteboardDrawing::eraseAlong(WbPoint from, WbPoint to) {
  const WhiteboardState& board = board_->state();
  // Wider pens erase wider, and zooming in makes it finer: width 0.005 at zoom 2 gives (0.02 +
  // 0.01) / 2 = 0.015 on the board.
  const double radius = (state().width * 4 + 0.01) / viewport->state().zoom;
  WbErase erasing;
  for (const WbMark& mark : hitTest(board.marks, from, to, radius)) {
    // Moderators erase anybody's marks, others just their own.
    if (board.isModerator || board_->isOwn(*mark)) erasing.ids.push_back(mark->id);
  }
  if (!erasing.ids.empty()) board_->perform(board_->draft(std::move(erasing)));
}

void WhiteboardDrawing::undo() {
  // Undoing is an erasure of one's own latest mark, performed like any other op.
  if (const WbMark latest = board_->ownLatest()) board_->perform(board_->draft(WbErase{{latest->id}}));
}

void WhiteboardDrawing::sendCursor(std::optional<WbPoint> to) {
  // An empty position skips the pause, or a cursor that leaves right after a move would not be
  // reported as gone.
  if (board_->state().canDraw() && (!to || Clock::now() - pointed_ >= kPreviewPause)) point(to);
}

void WhiteboardDrawing::point(std::optional<WbPoint> to) {
  pointed_ = Clock::now();
  board_->sendLive(WbCursorPacket{.position = to, .drawing = localStroke->state() != nullptr}.toText());
}

void WhiteboardDrawing::zoomBy(double factor) {
  constexpr WbPoint kMiddle{kWbPictureSize.width / 2., kWbPictureSize.height / 2.};
  const WbViewport view = viewport->state();
  viewport->set(view.zoomedAt(kMiddle, kWbPictureSize, view.zoom * factor));
}

void WhiteboardDrawing::fitToContent() { viewport->set(WbViewport::fitTo(contentBounds(board_->state().marks))); }

}  // namespace app
