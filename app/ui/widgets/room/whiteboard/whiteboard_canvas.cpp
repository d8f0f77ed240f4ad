/*
 * Shows a meeting's whiteboard on a 16:9 surface, and turns mouse, touch, touchpad and wheel
 * events into strokes, shapes, text and changes of the viewport. press, move and release share
 * pointers_, which holds what is down and where. A stroke goes to hand_ and comes back through
 * localStroke to showStroke, while a shape stays here as a preview until endShape adds it.
 * picture_ shows the board's marks, and paint lays the sketches and cursors over them. Events come
 * in pixels of the surface, marks are in board coordinates, and the viewport converts between the
 * two.
 */
#include "ui/widgets/room/whiteboard/whiteboard_canvas.h"

#include <algorithm>
#include <cmath>

using namespace ui;

namespace app {
namespace {

constexpr double kRatio = 16. / 9;
constexpr double kWheelStep = 100;     // pixels
constexpr double kZoomDistance = 500;  // pixels of the wheel, for e times as large
// Length on the board times the zoom; a shape no longer than this is dropped as a mere click.
constexpr double kSmallestShape = 0.01;
constexpr int kLongestText = 120;
constexpr double kCorner = 8;
constexpr double kLongestSketching = 25;  // milliseconds in each picture, for the others' strokes on their way

std::optional<WbShapeKind> shapeOf(WbTool tool) {
  switch (tool) {
    case WbTool::rect:
      return WbShapeKind::rect;
    case WbTool::ellipse:
      return WbShapeKind::ellipse;
    case WbTool::line:
      return WbShapeKind::line;
    case WbTool::arrow:
      return WbShapeKind::arrow;
    default:
      return std::nullopt;
  }
}

/// The canvas goes with the connection, and when somebody closes the board. What is being typed stays on the meeting's
/// page, and can be added once there is a board again.
Task<void> askForText(WidgetMark page, std::shared_ptr<WhiteboardController> board,
                      std::shared_ptr<WhiteboardDrawing> hand, WbPoint pixel, Size canvas) {
  // Works with the shared board and hand alone and not with the canvas, which may be gone before
  // the dialog is answered.
  const auto mayDraw = [board](GtkWidget* dialog, auto allow) {
    watch(dialog, board, &WhiteboardState::canDraw, allow);
  };
  const auto text = co_await showAppTextInput(page.get(), {.label = texts.room_whiteboardTextTitle,
                                                           .maxLength = kLongestText,
                                                           .title = texts.room_whiteboardAddText,
                                                           .confirmLabel = texts.room_whiteboardTextAdd,
                                                           .allowWhile = mayDraw});
  // The pixel becomes a board point only now, so the text lands where that pixel points in the
  // present viewport, though with the canvas size from the time of the press.
  if (text) hand->addText(*text, hand->viewport->state().toBoard(pixel, canvas));
}

}  // namespace

WhiteboardCanvas::WhiteboardCanvas(const std::string& meetingId)
    : board_(whiteboardNotifierProvider(meetingId)),
      hand_(whiteboardDrawingProvider(meetingId)),
      surface_(gtk_event_box_new()),
      picture_([this](const cairo_region_t* where) { gtk_widget_queue_draw_region(surface_, where); }) {
  root().add(surface_.id("whiteboard").label(texts.room_whiteboard));
  gtk_widget_set_direction(surface_, GTK_TEXT_DIR_LTR);
  gtk_widget_add_events(surface_, GDK_POINTER_MOTION_MASK | GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK |
                                      GDK_LEAVE_NOTIFY_MASK | GDK_SCROLL_MASK | GDK_SMOOTH_SCROLL_MASK |
                                      GDK_TOUCH_MASK | GDK_TOUCHPAD_GESTURE_MASK);
  on(surface_, "realize", [this] {
    // Else a quick line would have corners: GTK passes on only the last of all moves in a frame.
    gdk_window_set_event_compression(gtk_widget_get_window(surface_), FALSE);
    showCursor();
  });
  onEvent(surface_, "event", [this](GdkEvent* event) { return handle(event); });
  // Each release erases its pointer, which ends the loop, and finishes a stroke or shape under way
  // as if the pointer had been lifted.
  on(surface_, "unmap", [this] {
    while (!pointers_.empty()) release(pointers_.begin()->first);  // nobody tells of it any more
  });
  const auto paint = +[](GtkWidget*, cairo_t* cr, gpointer self) -> gboolean {
    static_cast<WhiteboardCanvas*>(self)->paint(cr);
    return TRUE;
  };
  g_signal_connect(surface_, "draw", G_CALLBACK(paint), this);

  watch(root(), board_, &WhiteboardState::marks, [this](const auto&) { showMarks(); });
  watch(root(), board_, &WhiteboardState::canDraw, [this](bool) { showCursor(); });
  watch(root(), hand_, &WbToolState::tool, [this](WbTool) { showCursor(); });
  watch(root(), hand_->viewport, [this](const WbViewport&) { showMarks(); });
  watch(root(), hand_->localStroke, [this](const WbMark& stroke) { showStroke(stroke); });
  // A shape being drawn is added when closing is signalled, instead of being lost with the board.
  watch(root(), board_->closing, [this](int) { endShape(); });
  watch(root(), board_->others, [this](const WbOthers& others) { showOthers(others); });
}

void WhiteboardCanvas::layout(const GtkAllocation& area) {
  // The largest 16:9 rectangle that fits, in the middle. An area of 1000 x 450 gives 800 x 450
  // with 100 free on each side; 800 x 600 gives 800 x 450 with 75 above and below.
  const int width = std::min(area.width, int(area.height * kRatio));
  const int height = int(std::lround(width / kRatio));
  GtkAllocation place{area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height};
  gtk_widget_size_allocate(surface_, &place);
  // The marks are shown for a certain size, so they are asked for again only when it has changed.
  if (std::exchange(size_, {width, height}) != Size{width, height}) showMarks();
}

// What is seen.

void WhiteboardCanvas::showMarks() {
  if (size_.width < 2) return;
  picture_.show({board_->state().marks, size_, gtk_widget_get_scale_factor(surface_), hand_->viewport->state()});
}

void WhiteboardCanvas::paint(cairo_t* cr) {
  const WbViewport view = hand_->viewport->state();
  // The clip comes first, so that the rounded corners hold for marks, sketches and cursors alike.
  roundedPath(cr, 0, 0, size_.width, size_.height, kCorner);
  cairo_clip(cr);
  picture_.paint(cr);
  // The time limit is for the others' strokes alone: the own stroke and shape are added after it,
  // and so lie on top.
  std::vector<WbMark> sketches = paintableIn(kLongestSketching, others_.strokes, size_);
  for (const WbMark& own : {stroke_, shape_}) {
    if (own) sketches.push_back(own);
  }
  paintMarks(cr, sketches, size_, view);
  for (const WbRemoteCursor& cursor : others_.cursors) paintCursor(cr, cursor, size_, view);
}

void WhiteboardCanvas::redraw(WbPoint from, WbPoint to) {
  // A mark can lie far outside when zoomed, and a double too large for an int must not be
  // converted. The limits still reach well past the surface.
  const auto pixel = [](double at) { return int(std::clamp(at, -1e4, 1e5)); };
  // Rounded outwards with 2 pixels to spare: from 10.4 to 20.2 gives x = 8 and a width of 15,
  // which ends at 23.
  const int x = pixel(std::floor(from.x)) - 2, y = pixel(std::floor(from.y)) - 2;
  const int width = pixel(std::ceil(to.x)) + 2 - x, height = pixel(std::ceil(to.y)) + 2 - y;
  if (width > 0 && height > 0) gtk_widget_queue_draw_area(surface_, x, y, width, height);
}

void WhiteboardCanvas::redraw(const WbOp& mark) {
  const auto bounds = size_.width > 1 ? boundsOf(mark, size_) : std::nullopt;
  const WbViewport view = hand_->viewport->state();
  if (bounds)
    redraw(view.toScreen({bounds->left, bounds->top}, size_), view.toScreen({bounds->right, bounds->bottom}, size_));
}

/// When a stroke grows, only its new piece is drawn.
void WhiteboardCanvas::showStroke(const WbMark& stroke) {
  const WbMark former = std::exchange(stroke_, stroke);
  const auto* before = former ? former->as<WbStroke>() : nullptr;
  if (before && stroke && former->id == stroke->id) {
    WbOp piece = *stroke;
    auto& points = std::get<WbStroke>(piece.what).points;
    // Keeps the last point already drawn, so that the new piece joins on: with 5 points before and
    // 8 now, the first 4 go. This relies on a stroke having at least one point and only growing
    // under the same id.
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(before->points.size()) - 1);
    return redraw(piece);
  }
  // Another stroke, or none: the old place has to be cleared as well as the new one drawn.
  if (former) redraw(*former);
  if (stroke) redraw(*stroke);
}

void WhiteboardCanvas::showShape(WbMark shape) {
  // The old bounds are redrawn too, since a shape can shrink or turn over while it is dragged.
  if (shape_) redraw(*shape_);
  shape_ = std::move(shape);
  if (shape_) redraw(*shape_);
}

void WhiteboardCanvas::showOthers(const WbOthers& others) {
  const WbOthers former = std::exchange(others_, others);
  const auto redrawMissing = [this](const WbOthers& here, const WbOthers& there) {
    for (const WbMark& stroke : here.strokes) {
      if (!std::ranges::count(there.strokes, stroke)) redraw(*stroke);
    }
    for (const WbRemoteCursor& cursor : here.cursors) {
      if (std::ranges::count(there.cursors, cursor)) continue;
      const WbPoint at = hand_->viewport->state().toScreen(cursor.position, size_);
      // Reaches to the right edge, because the width of the name isn't worked out here.
      redraw({at.x - 10, at.y - 10}, {double(size_.width), at.y + 24});  // with the name
    }
  };
  // First what has gone, then what is new. A cursor that moved is missing both ways, so its old
  // and its new place are redrawn.
  redrawMissing(former, others_);
  redrawMissing(others_, former);
}

void WhiteboardCanvas::showCursor() {
  GdkWindow* window = gtk_widget_get_window(surface_);
  // There is no window before "realize", which calls this again.
  if (!window) return;
  const char* name = hand_->state().tool == WbTool::hand ? "grab" : board_->state().canDraw() ? "crosshair" : "default";
  GdkCursor* cursor = gdk_cursor_new_from_name(gdk_window_get_display(window), name);
  gdk_window_set_cursor(window, cursor);
  // The window keeps its own reference. The cursor may be null if the theme lacks the name, which
  // this call allows.
  g_clear_object(&cursor);
}

// What is done on it.

bool WhiteboardCanvas::handle(GdkEvent* event) {
  // The mouse is the null pointer, and each finger is known by its touch sequence, so both go
  // through the same three methods. True ends the handling of an event here.
  const auto at = [](const auto& e) { return WbPoint{e.x, e.y}; };
  switch (event->type) {
    case GDK_BUTTON_PRESS:
      if (event->button.button == GDK_BUTTON_PRIMARY) press(nullptr, at(event->button));
      return true;
    case GDK_MOTION_NOTIFY:
      move(nullptr, at(event->motion));
      return true;
    case GDK_BUTTON_RELEASE:
      if (event->button.button == GDK_BUTTON_PRIMARY) release(nullptr);
      return true;
    case GDK_GRAB_BROKEN:  // the release never comes
      release(nullptr);
      return false;
    case GDK_LEAVE_NOTIFY:
      // With a button held the drag goes on outside the surface, so the cursor is withdrawn only
      // if nothing is down.
      if (pointers_.empty()) hand_->sendCursor(std::nullopt);
      return false;
    case GDK_TOUCH_BEGIN:
      press(event->touch.sequence, at(event->touch));
      return true;
    case GDK_TOUCH_UPDATE:
      move(event->touch.sequence, at(event->touch));
      return true;
    case GDK_TOUCH_END:
    case GDK_TOUCH_CANCEL:
      release(event->touch.sequence);
      return true;
    case GDK_TOUCHPAD_PINCH:
      stretch(event->touchpad_pinch);
      return true;
    case GDK_SCROLL:
      return scroll(event);
    default:
      return false;
  }
}

void WhiteboardCanvas::press(Pointer pointer, WbPoint pixel) {
  pointers_[pointer] = pixel;
  if (pointers_.size() > 1) {
    // A second finger means that the first wasn't drawing: its stroke or shape is dropped. The
    // flag stays until all fingers are up, so that the last one left doesn't draw.
    isGesture_ = true;
    hand_->cancelStroke();
    shapeStart_.reset();
    showShape(nullptr);
    // The starting point for pinch, which works with differences from the last call.
    fingers_ = fingersNow();
    return;
  }
  const WbTool tool = hand_->state().tool;
  // The pointer stays in pointers_, so that move pans the view with it.
  if (tool == WbTool::hand || !board_->state().canDraw()) return;
  if (tool == WbTool::text) {
    pointers_.clear();  // the dialog gets the release
    return spawn(askForText(pageOf(root()), board_, hand_, pixel, size_));
  }
  const WbPoint at = toBoard(pixel);
  if (shapeOf(tool)) {
    shapeStart_ = at;
    return;
  }
  hand_->beginStroke(at);
  hand_->sendCursor(at);
}

void WhiteboardCanvas::move(Pointer pointer, WbPoint pixel) {
  const WbPoint at = toBoard(pixel);
  const auto down = pointers_.find(pointer);
  // Nothing is pressed: the move only tells the others where the cursor is.
  if (down == pointers_.end()) return hand_->sendCursor(at);
  const WbPoint before = std::exchange(down->second, pixel);
  if (pointers_.size() > 1) return pinch();
  if (isGesture_) return;
  const WbToolState& tool = hand_->state();
  if (tool.tool == WbTool::hand || !board_->state().canDraw()) {
    const WbViewport view = hand_->viewport->state();
    return hand_->viewport->set(view.pannedBy({pixel.x - before.x, pixel.y - before.y}, size_));
  }
  const auto kind = shapeOf(tool.tool);
  if (shapeStart_ && kind) {
    // The id serves this preview alone; endShape hands on just the kind and the two points.
    showShape(std::make_shared<const WbOp>(
        WbOp{.id = "shape",
             .what = WbShape{.color = tool.color, .width = tool.width, .kind = *kind, .a = *shapeStart_, .b = at}}));
  } else {
    hand_->extendStroke(at);
  }
  hand_->sendCursor(at);
}

void WhiteboardCanvas::release(Pointer pointer) {
  // A release can come for a pointer no longer known, such as after "unmap" or once the text
  // dialog has opened.
  if (!pointers_.erase(pointer)) return;
  if (!pointers_.empty()) {
    // The middle shifts when a finger is lifted: from 100 to 50 if the one at 200 leaves those at
    // 0 and 100. Without a new starting point the view would jump by that much.
    fingers_ = fingersNow();
  } else if (!std::exchange(isGesture_, false)) {
    hand_->endStroke();
    endShape();
  }
}

void WhiteboardCanvas::endShape() {
  shapeStart_.reset();
  if (!shape_) return;
  const WbShape shape = *shape_->as<WbShape>();
  const double way = std::hypot(shape.b.x - shape.a.x, shape.b.y - shape.a.y);
  // What counts is the length as seen: 0.003 on the board is dropped at zoom 1, but kept at zoom
  // 4, where it comes to 0.012.
  if (way * hand_->viewport->state().zoom > kSmallestShape) hand_->addShape(shape.kind, shape.a, shape.b);
  showShape(nullptr);
}

// What part of it is seen.

WhiteboardCanvas::Fingers WhiteboardCanvas::fingersNow() const {
  // The spread is the mean distance from the middle, which works for any number of fingers: at
  // (100, 100) and (300, 100) the middle is (200, 100) and the spread 100.
  Fingers fingers;
  const double count = double(pointers_.size());
  for (const auto& [pointer, at] : pointers_) fingers.middle.x += at.x / count, fingers.middle.y += at.y / count;
  for (const auto& [pointer, at] : pointers_)
    fingers.spread += std::hypot(at.x - fingers.middle.x, at.y - fingers.middle.y) / count;
  return fingers;
}

void WhiteboardCanvas::pinch() {
  const Fingers now = fingersNow(), before = std::exchange(fingers_, now);
  WbViewport view =
      hand_->viewport->state().pannedBy({now.middle.x - before.middle.x, now.middle.y - before.middle.y}, size_);
  // Zooms about the new middle after panning to it, so the board stays under the fingers. A spread
  // from 100 to 150 takes zoom 2 to 3. Fingers on one point have spread 0, which can't be divided
  // by.
  if (now.spread > 0 && before.spread > 0)
    view = view.zoomedAt(now.middle, size_, view.zoom * now.spread / before.spread);
  hand_->viewport->set(view);
}

/// On a touchpad.
void WhiteboardCanvas::stretch(const GdkEventTouchpadPinch& event) {
  const WbViewport view = hand_->viewport->state();
  // GDK gives the scale relative to the start of the gesture, so it is applied to the zoom of that
  // time; on the current zoom it would add up with each event. dx and dy are steps since the last
  // event, and do go on the current view.
  if (event.phase == GDK_TOUCHPAD_GESTURE_PHASE_BEGIN) pinchStart_ = view.zoom;
  if (event.phase != GDK_TOUCHPAD_GESTURE_PHASE_UPDATE) return;
  hand_->viewport->set(
      view.pannedBy({event.dx, event.dy}, size_).zoomedAt({event.x, event.y}, size_, pinchStart_ * event.scale));
}

bool WhiteboardCanvas::scroll(GdkEvent* event) {
  double x = 0, y = 0;
  // A wheel without smooth scrolling gives just a direction, which counts as one step, or 100
  // pixels.
  if (!gdk_event_get_scroll_deltas(event, &x, &y)) {
    const GdkScrollDirection to = event->scroll.direction;
    x = to == GDK_SCROLL_RIGHT ? 1 : to == GDK_SCROLL_LEFT ? -1 : 0;
    y = to == GDK_SCROLL_DOWN ? 1 : to == GDK_SCROLL_UP ? -1 : 0;
  }
  x *= kWheelStep, y *= kWheelStep;
  const WbViewport view = hand_->viewport->state();
  if (event->scroll.state & (GDK_CONTROL_MASK | GDK_META_MASK)) {
    // Exponential, so that equal steps up and down cancel out: one step up is e^0.2, about 1.22
    // times, and one down about 0.82 times.
    const double zoom = view.zoom * std::exp(-y / kZoomDistance);
    hand_->viewport->set(view.zoomedAt({event->scroll.x, event->scroll.y}, size_, zoom));
  } else if (event->scroll.state & GDK_SHIFT_MASK) {
    // With Shift an upright wheel moves the view sideways.
    hand_->viewport->set(view.pannedBy({-y, 0}, size_));
  } else {
    // Negative, since scrolling down moves the board up.
    hand_->viewport->set(view.pannedBy({-x, -y}, size_));
  }
  return true;
}

}  // namespace app
