/*
 * Builds the drawing controls as a column or as a row and swaps the two when the window's layout
 * changes. A press goes to `hand_`, which holds tool, colour, width and view, or to the functions
 * that moderate the board. The controls show what `hand_` and `board_` report through watches, not
 * what was pressed, so several copies of one control agree. Menus and sheets read the state when
 * they are opened; a sheet answers with an action, which runs once the wait for the sheet is over.
 */
#include "ui/widgets/room/whiteboard/whiteboard_toolbar.h"

#include <numbers>

#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/room/room_sheet.h"
#include "ui/widgets/room/whiteboard/whiteboard_actions.h"

using namespace ui;

namespace app {
namespace {

constexpr std::uint32_t kColors[] = {0xFF2B2B2B, 0xFFE11D48, 0xFF2563EB, 0xFF16A34A, 0xFFF59E0B, 0xFF7C3AED};

// `name` refers to the pointer inside `texts` instead of copying it. The table is set up once, yet
// a menu shows whatever text the pointer leads to when the menu is built.
struct Shape {
  WbTool tool;
  const char* icon;
  const char* const& name;
};
const Shape kShapes[] = {{WbTool::rect, "square", texts.room_whiteboardToolRectangle},
                         {WbTool::ellipse, "circle", texts.room_whiteboardToolEllipse},
                         {WbTool::line, "horizontal_rule", texts.room_whiteboardToolLine},
                         {WbTool::arrow, "arrow_right_alt", texts.room_whiteboardToolArrow}};

// `value` is what the drawing gets and is compared exactly; `dot` is merely the diameter of the
// sample in the menu.
struct Width {
  double value;
  int dot;
  const char* const& name;
};
const Width kWidths[] = {{0.002, 4, texts.room_whiteboardWidthThin},
                         {0.004, 9, texts.room_whiteboardWidthMedium},
                         {0.009, 14, texts.room_whiteboardWidthThick}};

// Null for a tool that is not a shape, such as the pen. The shapes button relies on this to know
// when it is not the chosen one.
const Shape* shapeOf(WbTool tool) {
  const auto* found = std::ranges::find(kShapes, tool, &Shape::tool);
  return found == std::end(kShapes) ? nullptr : found;
}

/// A round sample of a colour, or of how thick a line is.
class Disc : public Custom {
 public:
  Disc(int diameter, std::uint32_t color, bool hasRing) : diameter_(diameter), color_(color), hasRing_(hasRing) {}
  Size minimum() const override { return {diameter_, diameter_}; }
  void show(int diameter, std::uint32_t color) {
    diameter_ = diameter, color_ = color;
    // minimum() depends on the diameter, so the size must be negotiated again. GTK also redraws
    // the widget then, which covers a change of colour alone.
    gtk_widget_queue_resize(root());
  }
  void draw(cairo_t* cr, Size size) override {
    const auto circle = [&](double radius) {
      cairo_arc(cr, size.width / 2., size.height / 2., radius, 0, 2 * std::numbers::pi);
    };
    // Takes one byte out of the colour and scales it to 0..1. For 0xFFE11D48, part(16) is 0xE1 =
    // 225, so 225 / 255 = 0.88 of red. The top byte is not used: the disc is painted opaque.
    const auto part = [this](int shift) { return ((color_ >> shift) & 0xFF) / 255.; };
    cairo_set_source_rgb(cr, part(16), part(8), part(0));
    circle(diameter_ / 2.);
    cairo_fill(cr);
    if (!hasRing_) return;
    cairo_set_source_rgba(cr, 1, 1, 1, .4);
    cairo_set_line_width(cr, 1);
    // A line of width 1 lies half on each side of its path. With a diameter of 20 the radius is
    // 9.5, so the ring covers 9 to 10 and ends exactly at the edge of the disc.
    circle(diameter_ / 2. - .5);
    cairo_stroke(cr);
  }

 private:
  int diameter_;
  std::uint32_t color_;
  const bool hasRing_;
};

constexpr std::uint32_t kWhite = 0xFFFFFFFF;
const MenuOptions kMenu{.css = "room-menu"};

/// All colours, side by side. The chosen one has a ring.
El palette(std::uint32_t current, int diameter, const std::function<void(std::uint32_t)>& choose) {
  const El colors = row(4);
  for (const std::uint32_t color : kColors) {
    const El sample = make<Disc>(diameter, color, true).align(kCenter, kCenter);
    const El choice = pressable(sample, texts.room_whiteboardColor, "color-choice", [=] { choose(color); });
    colors.add(setChecked(choice, color == current));
  }
  return colors;
}

}  // namespace

// `board_` and `hand_` are looked up with `meetingId_` in their initialisers, so it has to stay
// declared before them.
WhiteboardToolbar::WhiteboardToolbar(std::string meetingId) : meetingId_(std::move(meetingId)) {
  setRoot(row(0).expand(false, false));
  // The old form is dropped and the other one built from nothing. The chosen tool, colour and
  // width survive because they live in `hand_`, not in the controls.
  followLayout(root(), [this](bool wide) { root().clear().add(wide ? wideBar() : narrowBar()); });
}

El WhiteboardToolbar::wideBar() {
  // A function rather than a list, because a GTK widget can have only one parent: each of the
  // three forms below needs its own set of controls.
  const auto tools = [this] {
    return std::vector<El>{
        tool("pen", "edit", texts.room_whiteboardToolPen, WbTool::pen),
        tool("highlighter", "ink_highlighter", texts.room_whiteboardToolHighlighter, WbTool::highlighter),
        shapes(),
        tool("text", "title", texts.room_whiteboardToolText, WbTool::text),
        tool("eraser", "ink_eraser", texts.room_whiteboardToolEraser, WbTool::eraser),
        tool("pan", "pan_tool", texts.room_whiteboardToolPan, WbTool::hand),
        divider(),
        color(),
        width(),
        divider(),
        undo(),
        divider()};
  };
  // From the roomiest form to the tightest: everything in the column; the drawing tools with a
  // button for the rest; the same with the tools scrolling. In the last one the button stays
  // outside the scrolled part, so it can be reached without scrolling.
  const El all = column(0, tools()).add({zoomOut(), zoomLabel(), zoomIn(), hosts()});
  const El few = column(0, tools()).add(more());
  const El scrolling = scroll(column(0, tools()));
  // Lets the scrolled part ask for the full height of its tools. Otherwise it would ask for little
  // more than its minimum, even where there is room.
  gtk_scrolled_window_set_propagate_natural_height(scrolling.as<GtkScrolledWindow>(), TRUE);
  const El tight = column(0, {scrolling, more()}).css("tight");
  for (const El& form : {all, few, tight}) form.css("whiteboard-bar");
  return firstThatFits({all, few, tight});
}

El WhiteboardToolbar::narrowBar() {
  const El drawing =
      row(0, {tool("pen", "edit", texts.room_whiteboardToolPen, WbTool::pen),
              tool("highlighter", "ink_highlighter", texts.room_whiteboardToolHighlighter, WbTool::highlighter),
              shapes(), tool("text", "title", texts.room_whiteboardToolText, WbTool::text),
              tool("eraser", "ink_eraser", texts.room_whiteboardToolEraser, WbTool::eraser), style(), undo()});
  // For those who may only look. It takes the place of the drawing tools, so the two groups never
  // need room at the same time; whoever can draw finds panning and zooming in the sheet.
  const El looking =
      row(0, {tool("pan", "pan_tool", texts.room_whiteboardToolPan, WbTool::hand), zoomOut(), zoomLabel(), zoomIn()});
  const El bar = scrollSideways(row(0, {drawing, looking, more()})).css("whiteboard-bar").align(kCenter);
  watch(bar, board_, &WhiteboardState::canDraw,
        [=](bool canDraw) { drawing.visible(canDraw), looking.visible(!canDraw); });
  return bar.expand(true, false);
}

// The controls.

El WhiteboardToolbar::button(const char* id, const char* icon, const char* name, Action onClick) const {
  return iconButton(icon, name, "whiteboard-tool", std::move(onClick), 20).id(id);
}

// The press only sets the tool; the check mark comes from the watch. So choosing one tool also
// unchecks the others, without the buttons knowing each other.
El WhiteboardToolbar::tool(const char* id, const char* icon, const char* name, WbTool tool) const {
  const El control = button(id, icon, name, [this, tool] { hand_->setTool(tool); });
  watch(control, hand_, &WbToolState::tool, [=](WbTool now) { setChecked(control, now == tool); });
  // The hand stays usable without the right to draw.
  if (tool != WbTool::hand) watch(control, board_, &WhiteboardState::canDraw, [=](bool can) { control.enabled(can); });
  return control;
}

El WhiteboardToolbar::shapes() {
  // Called to build the entries of the menu, so that the selected one is judged by the tool in use
  // at that time.
  const auto items = [this] {
    std::vector<MenuItem<WbTool>> all;
    for (const Shape& shape : kShapes)
      all.push_back({shape.tool, shape.name, shape.icon, {.selected = shape.tool == hand_->state().tool}});
    return all;
  };
  const El control = anchoredMenuButton(
      button("shapes", kShapes->icon, texts.room_whiteboardToolShape, nullptr), items,
      [this](WbTool shape) { hand_->setTool(shape); }, kMenu);
  // The icon changes only for a shape. After arrow and then pen, the button still shows the arrow
  // but is unchecked, as `shape` is null.
  watch(control, hand_, &WbToolState::tool, [=](WbTool now) {
    const Shape* shape = shapeOf(now);
    if (shape) control.icon(shape->icon);
    setChecked(control, shape);
  });
  watch(control, board_, &WhiteboardState::canDraw, [=](bool can) { control.enabled(can); });
  return control;
}

El WhiteboardToolbar::color() {
  auto* sample = new Disc(20, hand_->state().color, true);
  // The handler needs the button as the anchor of its menu, but the button exists only once
  // pressable() has returned. The handler therefore holds this shared cell, which is filled in the
  // same statement.
  const auto self = std::make_shared<El>();
  const El control = *self = pressable(sample->root().align(kCenter, kCenter), texts.room_whiteboardColor,
                                       "whiteboard-tool", [this, self] { return chooseColor(*self); })
                                 .tooltip(texts.room_whiteboardColor)
                                 .id("color");
  watch(control, hand_, &WbToolState::color, [=](std::uint32_t color) { sample->show(20, color); });
  watch(control, board_, &WhiteboardState::canDraw, [=](bool can) { control.enabled(can); });
  return control;
}

El WhiteboardToolbar::width() {
  auto* sample = new Disc(9, kWhite, false);
  const auto items = [this] {
    std::vector<MenuItem<double>> all;
    for (const Width& width : kWidths) {
      // The dots are 4, 9 and 14 wide; a slot of 24 for each makes the names start at the same
      // place.
      const El dot = make<Disc>(width.dot, kWhite, false).align(kCenter, kCenter).size(24, -1);
      const bool isChosen = width.value == hand_->state().width;
      const El line = row(12, {dot, text(width.name).expand(), icon("check", 20).visible(isChosen)});
      all.push_back({width.value, width.name, "", {.selected = isChosen, .content = line}});
    }
    return all;
  };
  const El face =
      pressable(sample->root().align(kCenter, kCenter), texts.room_whiteboardWidth, "whiteboard-tool", nullptr);
  const El control = anchoredMenuButton(
      face.tooltip(texts.room_whiteboardWidth).id("width"), items, [this](double width) { hand_->setWidth(width); },
      kMenu);
  watch(control, hand_, &WbToolState::width, [=](double now) {
    // Exact comparison of doubles is enough for a width that was picked from this table and kept
    // as it was. Any other width finds no entry and is shown with the middle dot of 9.
    const auto* found = std::ranges::find(kWidths, now, &Width::value);
    sample->show(found == std::end(kWidths) ? 9 : found->dot, kWhite);
  });
  watch(control, board_, &WhiteboardState::canDraw, [=](bool can) { control.enabled(can); });
  return control;
}

/// Colour and width together.
El WhiteboardToolbar::style() {
  auto* sample = new Disc(20, hand_->state().color, true);
  const El control = pressable(sample->root().align(kCenter, kCenter), texts.room_whiteboardColor, "whiteboard-tool",
                               [this] { return chooseStyle(); })
                         .tooltip(texts.room_whiteboardColor)
                         .id("style");
  // Unlike color(), this does not watch the right to draw: the button sits in the drawing group of
  // the narrow bar, which is hidden as a whole without that right.
  watch(control, hand_, &WbToolState::color, [=](std::uint32_t color) { sample->show(20, color); });
  return control;
}

El WhiteboardToolbar::undo() const {
  const El control = button("undo", "undo", texts.room_whiteboardUndo, [this] { hand_->undo(); });
  // Both are needed: somebody who has lost the right to draw may still have strokes that could be
  // undone.
  const auto mayUndo = [](const WhiteboardState& board) { return board.canUndo && board.canDraw(); };
  watch(control, board_, mayUndo, [=](bool may) { control.enabled(may); });
  return control;
}

El WhiteboardToolbar::zoomOut() const {
  // The factor is the inverse of the one in zoomIn(): 0.8 * 1.25 = 1, so one press of each cancels
  // out unless a limit comes between.
  return button("zoom-out", "remove", texts.room_whiteboardZoomOut, [this] { hand_->zoomBy(0.8); });
}
El WhiteboardToolbar::zoomIn() const {
  return button("zoom-in", "add", texts.room_whiteboardZoomIn, [this] { hand_->zoomBy(1.25); });
}

/// A press fits the content, holding it shows the whole board.
El WhiteboardToolbar::zoomLabel() const {
  const El percent = text("");
  // Set by a hold and shared by both handlers. Lifting the finger after a hold can still count as
  // a press, which would fit the content and undo the reset; the press handler sees the flag,
  // clears it and does nothing.
  const auto wasHeld = std::make_shared<bool>(false);
  const El control = pressable(percent.align(kCenter, kCenter), texts.room_whiteboardFit, "whiteboard-zoom",
                               [this, wasHeld] {
                                 if (!std::exchange(*wasHeld, false)) hand_->fitToContent();
                               })
                         .tooltip(texts.room_whiteboardFit)
                         .id("zoom");
  GtkGesture* hold = gtk_gesture_long_press_new(control);
  // The widget does not own its gesture, so the reference from gtk_gesture_long_press_new() is
  // given back when the widget goes.
  on(control, "destroy", [hold] { g_object_unref(hold); });
  on(hold, "pressed", [this, wasHeld] { *wasHeld = true, hand_->resetView(); });
  watch(control, hand_->viewport, [=](const WbViewport& view) {
    percent.text(std::to_string(view.percent()) + "%");
    control.css("moved", !view.isDefault());
  });
  return control;
}

El WhiteboardToolbar::hosts() {
  // Asks for the opposite of what `everybodyDraws_` yields, which is fed by the watch below
  // together with the label, not of the board's state at the moment of the press.
  const El who = button("who-draws", "group", texts.room_whiteboardEveryoneCanDraw,
                        [this] { letEverybodyDraw(*this, meetingId_, !everybodyDraws_.read()); });
  const El all = column(0, {divider(), who,
                            button("clear-participants", "cleaning_services", texts.room_whiteboardClearParticipants,
                                   [this] { return clearParticipantInk(*this, meetingId_); }),
                            button("clear-board", "delete_sweep", texts.room_whiteboardClear,
                                   [this] { return clearWhiteboard(*this, meetingId_); }),
                            button("close-board", "close", texts.room_whiteboardClose, [this] {
                              return closeWhiteboardAfterAsking(*this, meetingId_);
                            }).css("danger")});
  watch(all, board_, &WhiteboardState::allowsAll, [=, this](bool everybody) {
    everybodyDraws_.show(everybody);
    const char* name = everybody ? texts.room_whiteboardEveryoneCanDraw : texts.room_whiteboardHostOnlyDraw;
    // Icon, label and tooltip name the state that holds now, not what a press would do.
    who.icon(everybody ? "group" : "person").label(name).tooltip(name);
  });
  // Hides the column as a whole, so its divider does not remain for those who are not moderators.
  watch(all, board_, &WhiteboardState::isModerator, [=](bool isModerator) { all.visible(isModerator); });
  return all;
}

El WhiteboardToolbar::more() {
  return button("more-tools", "more_horiz", texts.room_whiteboardMore, [this] { return showMore(); });
}

// What they open.

Task<void> WhiteboardToolbar::chooseColor(El button) {
  const auto colors = [this](Close<std::uint32_t> close) {
    return palette(hand_->state().color, 26, close).css("color-menu").align(kCenter);
  };
  // A pressed colour closes the menu with itself as the answer. If the menu is closed without a
  // choice there is no answer, and the colour stays.
  if (const auto chosen = co_await showAnchoredContent<std::uint32_t>(button, colors, kMenu)) hand_->setColor(*chosen);
}

namespace {

El heading(const char* name) { return text(name, "menu-heading"); }

El sheetRow(El start, const char* name, const char* classes, Action onClick) {
  return pressable(row(16, {start, text(name)}), name, "sheet-row", std::move(onClick)).css(classes);
}

}  // namespace

// The rows set different things, a colour or a width, so the sheet's answer is an action rather
// than a value. Pressing a row only closes the sheet with that action; the last line runs it.
Task<void> WhiteboardToolbar::chooseStyle() {
  const auto content = [this](Close<Action> close) {
    const El list = column(0, {heading(texts.room_whiteboardColor),
                               palette(hand_->state().color, 34,
                                       [=, this](std::uint32_t color) { close([=, this] { hand_->setColor(color); }); })
                                   .css("color-menu"),
                               heading(texts.room_whiteboardWidth)});
    for (const Width& width : kWidths) {
      const El sample = make<Disc>(width.dot, kWhite, false).align(kCenter, kCenter).size(24, -1);
      const El choice = sheetRow(sample, width.name, "",
                                 [=, this, value = width.value] { close([=, this] { hand_->setWidth(value); }); });
      list.add(setChecked(choice, width.value == hand_->state().width));
    }
    return list.label(texts.room_whiteboardColor);
  };
  if (const auto chosen = co_await showRoomSheet<Action>(root(), content)) (*chosen)();
}

Task<void> WhiteboardToolbar::showMore() {
  const auto content = [this](Close<Action> close) {
    const El list = column(0, {heading(texts.room_whiteboardSectionView)});
    const auto add = [&](const char* symbol, const char* name, Action act, const char* classes = "") {
      list.add(sheetRow(icon(symbol, 20), name, classes, [=] { close(act); }));
    };
    // Needed by those who can draw because the narrow bar shows them the drawing tools instead of
    // the hand. The others have the hand in the bar itself.
    if (board_->state().canDraw())
      add("pan_tool", texts.room_whiteboardToolPan, [this] { hand_->setTool(WbTool::hand); });
    add("fit_screen", texts.room_whiteboardFit, [this] { hand_->fitToContent(); });
    add("zoom_in", texts.room_whiteboardZoomIn, [this] { hand_->zoomBy(1.25); });
    add("zoom_out", texts.room_whiteboardZoomOut, [this] { hand_->zoomBy(0.8); });
    add("restart_alt", texts.room_whiteboardResetZoom, [this] { hand_->resetView(); });
    if (board_->state().isModerator) {
      list.add(heading(texts.room_whiteboardSectionModeration));
      // Kept from when the sheet is built, so the row asks for the opposite of what its label
      // says, even if the board changes while the sheet is open.
      const bool everybody = board_->state().allowsAll();
      add(everybody ? "group" : "person",
          everybody ? texts.room_whiteboardEveryoneCanDraw : texts.room_whiteboardHostOnlyDraw,
          [this, everybody] { letEverybodyDraw(*this, meetingId_, !everybody); });
      add("cleaning_services", texts.room_whiteboardClearParticipants,
          [this] { return clearParticipantInk(*this, meetingId_); });
      add("delete_sweep", texts.room_whiteboardClear, [this] { return clearWhiteboard(*this, meetingId_); }, "danger");
      add(
          "close", texts.room_whiteboardClose, [this] { return closeWhiteboardAfterAsking(*this, meetingId_); },
          "danger");
    }
    return list.label(texts.room_whiteboardMore);
  };
  // No answer means the sheet was closed without a choice; then nothing is done.
  if (const auto chosen = co_await showRoomSheet<Action>(root(), content)) (*chosen)();
}

}  // namespace app
