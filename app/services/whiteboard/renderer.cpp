/*
 * Draws marks, other people's cursors and the stored PNG with cairo. Painting a set of marks first
 * fits the context to the view, skips what lies outside the clip and hands each remaining mark to
 * the painter for one mark, which chooses between text, plain lines and highlighter. Nothing is
 * remembered between calls, and painting marks or a cursor leaves the context's settings as they
 * were. Paper has to come first, because highlighters multiply with what is below them. Separate
 * estimates of the painting time decide which marks are left out.
 */
#include "services/whiteboard/renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace app {
namespace {

constexpr std::uint32_t kOpaque = 0xFF000000;
constexpr std::size_t kPointsAtOnce = 128;  // cairo takes quadratic time for a line that crosses itself

// Alpha is the top byte, then red, green and blue: 0x59000000 is black at 89 / 255, about 0.35.
void setColor(cairo_t* cr, std::uint32_t color) {
  const auto part = [&](int shift) { return ((color >> shift) & 0xFF) / 255.; };
  cairo_set_source_rgba(cr, part(16), part(8), part(0), part(24));
}

WbRect clipOf(cairo_t* cr) {
  WbRect clip;
  cairo_clip_extents(cr, &clip.left, &clip.top, &clip.right, &clip.bottom);
  return clip;
}

// Bounds are fractions of the board and the clip is in pixels of the unzoomed canvas: at a width
// of 800, a left edge of 0.5 lies at 400. Touching edges count as inside, a mark without bounds
// does not.
bool isIn(const WbOp& mark, const WbRect& clip, ui::Size size) {
  const auto bounds = boundsOf(mark, size);
  return bounds && bounds->right * size.width >= clip.left && bounds->left * size.width <= clip.right &&
         bounds->bottom * size.height >= clip.top && bounds->top * size.height <= clip.bottom;
}

void paintLines(cairo_t* cr, const WbOp& mark, ui::Size size) {
  std::size_t points = 0;
  cairo_new_path(cr);
  trace(mark, size, [&](WbPoint to, bool begins) {
    (begins ? cairo_move_to : cairo_line_to)(cr, to.x, to.y);
    // Shapes leave here at once; only strokes are cut. At points 128, 256 and so on the piece is
    // inked and the next one starts from the same point, so that no gap appears.
    if (!mark.as<WbStroke>() || ++points % kPointsAtOnce > 0) return;
    cairo_stroke(cr);
    cairo_move_to(cr, to.x, to.y);
  });
  cairo_stroke(cr);
}

/// Where its pieces overlap, it is no darker than elsewhere.
void paintHighlighter(cairo_t* cr, const WbOp& mark, ui::Size size) {
  const WbStroke& stroke = *mark.as<WbStroke>();
  // One cairo_stroke inks its overlaps once, but separate pieces would add up where they meet. So
  // a long stroke is first painted opaque into an alpha-only group, which then serves as a mask
  // for a single layer of translucent ink.
  const bool hasPieces = stroke.points.size() > kPointsAtOnce;
  if (hasPieces) {
    const WbRect bounds = *boundsOf(mark, size);
    const WbPoint from{bounds.left * size.width, bounds.top * size.height};
    const WbPoint to{bounds.right * size.width, bounds.bottom * size.height};
    constexpr double kEdge = 20;  // two pixels in the widest view
    // The group is as large as the clip, so this keeps it to the stroke's surroundings. The
    // restore in paintOp lifts the clip again.
    cairo_rectangle(cr, from.x - kEdge, from.y - kEdge, to.x - from.x + 2 * kEdge, to.y - from.y + 2 * kEdge);
    cairo_clip(cr);
    cairo_push_group_with_content(cr, CAIRO_CONTENT_ALPHA);
    setColor(cr, kOpaque);
    paintLines(cr, mark, size);
  }
  const std::unique_ptr<cairo_pattern_t, void (*)(cairo_pattern_t*)> ink(hasPieces ? cairo_pop_group(cr) : nullptr,
                                                                         cairo_pattern_destroy);
  // Whatever alpha the stroke's colour has is replaced by 0x59. This comes after the group is
  // popped, since the pieces in it must be opaque and painted without multiplying.
  setColor(cr, (stroke.color & ~kOpaque) | 0x59000000);
  cairo_set_operator(cr, CAIRO_OPERATOR_MULTIPLY);
  ink ? cairo_mask(cr, ink.get()) : paintLines(cr, mark, size);
}

/// In milliseconds, as measured on an ordinary machine.
double effortOf(const WbOp& mark, ui::Size size) {
  if (const auto* text = mark.as<WbText>()) return 0.1 + 0.01 * double(text->text.size());
  // With a line width of 5, a point costs 2 microseconds. 100 points in one line, each 6 pixels
  // from the last, make 20 + 200 + 99 = 319, or 0.319 ms. A single leap counts for no more than
  // the canvas's width plus height.
  const double perPoint = 1 + lineWidthOf(mark, size) / 5;
  double microseconds = 20;
  WbPoint last;
  trace(mark, size, [&](WbPoint to, bool begins) {
    const double way = begins ? 0 : std::abs(to.x - last.x) + std::abs(to.y - last.y);
    microseconds += perPoint + std::min<double>(way, size.width + size.height) / 6;
    last = to;
  });
  return microseconds / 1000;
}

}  // namespace

void paintPaper(cairo_t* cr) {
  setColor(cr, 0xFFFDFDFD);
  cairo_paint(cr);
}

void paintOp(cairo_t* cr, const WbOp& mark, ui::Size size) {
  cairo_save(cr);
  if (const auto* text = mark.as<WbText>()) {
    setColor(cr, text->color);
    paintLayout(cr, layoutOf(*text, size), {text->at.x * size.width, text->at.y * size.height});
  } else if (mark.isMark()) {
    cairo_set_line_width(cr, lineWidthOf(mark, size));
    cairo_set_line_cap(cr, CAIRO_LINE_CAP_ROUND);
    if (const auto* shape = mark.as<WbShape>()) setColor(cr, shape->color);
    const auto* stroke = mark.as<WbStroke>();
    if (stroke) {
      // A stroke's own alpha is ignored here, while shapes and text keep theirs. For highlighters
      // this colour is replaced later.
      setColor(cr, stroke->color | kOpaque);
      cairo_set_line_join(cr, CAIRO_LINE_JOIN_ROUND);
    }
    (stroke && stroke->tool == WbStrokeTool::highlighter ? paintHighlighter : paintLines)(cr, mark, size);
  }
  cairo_restore(cr);
}

void paintMarks(cairo_t* cr, const std::vector<WbMark>& marks, ui::Size size, const WbViewport& view) {
  cairo_save(cr);
  cairo_scale(cr, view.zoom, view.zoom);
  // Follows the scaling, so the shift is in unzoomed pixels and agrees with toScreen: at zoom 2,
  // origin 0.25 and width 800, board place 0.5 lands on (400 - 200) * 2 = 400.
  cairo_translate(cr, -view.origin.x * size.width, -view.origin.y * size.height);
  // Read after the transformation, so that cairo reports the clip in the same unzoomed pixels that
  // isIn compares with.
  const WbRect clip = clipOf(cr);
  for (const WbMark& mark : marks) {
    if (isIn(*mark, clip, size)) paintOp(cr, *mark, size);
  }
  cairo_restore(cr);
}

bool isPaintableIn(double milliseconds, const std::vector<WbMark>& marks, ui::Size size) {
  // Stops at the first mark that overdraws the budget, so a crowded board isn't measured to its
  // end. No marks always fit.
  return std::ranges::all_of(marks, [&](const WbMark& mark) { return (milliseconds -= effortOf(*mark, size)) >= 0; });
}

std::vector<WbMark> paintableIn(double milliseconds, std::vector<WbMark> marks, ui::Size size) {
  std::vector<std::pair<double, WbMark*>> efforts;
  // The pointers lead into `marks`, so nothing may be erased before the loop below is done.
  for (WbMark& mark : marks) efforts.emplace_back(effortOf(*mark, size), &mark);
  // Cheapest first, which keeps as many marks as possible: with 10 ms and efforts of 7, 2 and 4,
  // the rest falls to 8, 4 and -3, and the 7 goes. The marks that stay keep their painting order.
  std::ranges::sort(efforts);
  for (const auto& [effort, mark] : efforts)
    if ((milliseconds -= effort) < 0) mark->reset();
  std::erase(marks, nullptr);
  return marks;
}

void paintCursor(cairo_t* cr, const WbRemoteCursor& cursor, ui::Size size, const WbViewport& view) {
  const WbPoint at = view.toScreen(cursor.position, size);
  if (at.x < 0 || at.x >= size.width || at.y < 0 || at.y >= size.height) return;
  constexpr std::uint32_t kColors[] = {0xFF2563EB, 0xFF16A34A, 0xFFDB2777, 0xFFEA580C, 0xFF7C3AED, 0xFF0891B2};
  cairo_save(cr);
  // Hashed from the identity, so a cursor keeps its colour when its name changes. With six
  // colours, two people can share one.
  setColor(cr, kColors[std::hash<std::string>()(cursor.identity) % std::size(kColors)]);
  const auto circle = [&](double radius) {
    cairo_new_path(cr);
    cairo_arc(cr, at.x, at.y, radius, 0, 2 * std::numbers::pi);
  };
  circle(cursor.drawing ? 5 : 7);
  cairo_set_line_width(cr, 1.5);
  cairo_stroke(cr);
  if (cursor.drawing) {
    circle(3);
    cairo_fill(cr);
  }
  if (!cursor.name.empty()) {
    const WbLayout name = layoutOf({.size = 11. / std::min(size.width, size.height), .text = cursor.name}, size);
    // No width means no wrapping, and single paragraph mode keeps line breaks within a name from
    // starting new lines.
    pango_layout_set_width(name.layout.get(), -1);
    pango_layout_set_single_paragraph_mode(name.layout.get(), TRUE);
    paintLayout(cr, name, {at.x + 10, at.y - 4});
  }
  cairo_restore(cr);
}

std::string renderBoardPng(const std::vector<WbMark>& marks) {
  const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, kWbPictureSize.width, kWbPictureSize.height),
      cairo_surface_destroy);
  const std::unique_ptr<cairo_t, void (*)(cairo_t*)> cr(cairo_create(surface.get()), cairo_destroy);
  paintPaper(cr.get());
  const auto shown = paintableIn(kLongestPainting, marks, kWbPictureSize);
  // Framed by the marks that are really painted, so one that was left out doesn't shrink the
  // others.
  paintMarks(cr.get(), shown, kWbPictureSize, WbViewport::fitTo(contentBounds(shown)));
  std::string png;
  const auto write = +[](void* to, const unsigned char* data, unsigned length) {
    static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), length);
    return CAIRO_STATUS_SUCCESS;
  };
  // A cairo context keeps its first error, so one check after all painting is enough. A PNG that
  // broke off halfway is dropped.
  const bool isWhole = cairo_status(cr.get()) == CAIRO_STATUS_SUCCESS &&
                       cairo_surface_write_to_png_stream(surface.get(), write, &png) == CAIRO_STATUS_SUCCESS;
  return isWhole ? png : "";
}

}  // namespace app
