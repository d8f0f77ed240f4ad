/*
 * Turns whiteboard marks, stored as fractions of the board, into lines and text layouts in pixels.
 * Strokes and shapes go through trace(), which calls a pen for each point; texts go through
 * layoutOf(). Hit testing and bounds are built on these two, so they follow the same geometry as
 * anything painted with them. The eraser's path is a segment whose distance to each traced line or
 * text box decides.
 */
#include "services/whiteboard/ink.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "toolkit/widgets/long_text.h"

namespace app {
namespace {

WbPoint operator+(WbPoint a, WbPoint b) { return {a.x + b.x, a.y + b.y}; }
WbPoint operator-(WbPoint a, WbPoint b) { return {a.x - b.x, a.y - b.y}; }
WbPoint operator*(WbPoint a, double factor) { return {a.x * factor, a.y * factor}; }
double dot(WbPoint a, WbPoint b) { return a.x * b.x + a.y * b.y; }
double cross(WbPoint a, WbPoint b) { return a.x * b.y - a.y * b.x; }

// On a canvas of 1600 by 900, (0.5, 0.25) becomes (800, 225).
WbPoint onScreen(WbPoint point, ui::Size size) { return {point.x * size.width, point.y * size.height}; }

struct Segment {
  WbPoint from, to;

  double distanceTo(WbPoint point) const {
    const WbPoint along = to - from;
    const double length = dot(along, along);
    // How far along the segment the nearest point lies, from 0 to 1. For (0, 0) to (10, 0) and the
    // point (13, 4) it is 1.3, cut to 1, and the distance is 5. A segment without length, as a dot
    // has, counts as its one point.
    const double part = length > 0 ? std::clamp(dot(point - from, along) / length, 0., 1.) : 0;
    const WbPoint away = point - (from + along * part);
    return std::hypot(away.x, away.y);
  }
  bool crosses(const Segment& other) const {
    const WbPoint a = to - from, b = other.to - other.from;
    // True only if the ends of each segment lie strictly on both sides of the other. Segments that
    // merely touch give a product of 0 and are left to the distances of the ends.
    return cross(a, other.from - from) * cross(a, other.to - from) < 0 &&
           cross(b, from - other.from) * cross(b, to - other.from) < 0;
  }
  double distanceTo(const Segment& other) const {
    if (crosses(other)) return 0;
    // Unless two segments cross, the shortest way between them starts at one of the four ends.
    return std::min({distanceTo(other.from), distanceTo(other.to), other.distanceTo(from), other.distanceTo(to)});
  }
};

void traceShape(const WbShape& shape, ui::Size size, const std::function<void(WbPoint, bool)>& pen) {
  const WbPoint a = onScreen(shape.a, size), b = onScreen(shape.b, size), middle = (a + b) * 0.5;
  switch (shape.kind) {
    case WbShapeKind::rect:  // from the middle of a side, so that all corners are alike
      pen({middle.x, a.y}, true);
      for (const WbPoint corner : {WbPoint{b.x, a.y}, b, {a.x, b.y}, a, {middle.x, a.y}}) pen(corner, false);
      break;
    case WbShapeKind::ellipse: {
      constexpr int kSteps = 256;  // round also at 800%
      // The last step returns to the first point and so closes the outline.
      for (int step = 0; step <= kSteps; ++step) {
        const double angle = 2 * std::numbers::pi * step / kSteps;
        pen(middle + WbPoint{(b.x - middle.x) * std::cos(angle), (b.y - middle.y) * std::sin(angle)}, step == 0);
      }
      break;
    }
    case WbShapeKind::line:
    case WbShapeKind::arrow: {
      pen(a, true);
      pen(b, false);
      const double length = std::hypot(b.x - a.x, b.y - a.y);
      // Below one pixel an arrow has no useful direction, and dividing by a length of 0 is
      // avoided.
      if (shape.kind == WbShapeKind::line || length < 1) break;
      // From the tip back towards the start, four line widths long, but between 8 and 40 pixels.
      // An arrow from (0, 0) to (100, 0) with a width of 5 gets (-20, 0), and its barbs end near
      // (82.7, 10) and (82.7, -10).
      const WbPoint back = (a - b) * (std::clamp(lineWidthOf({.what = shape}, size) * 4, 8., 40.) / length);
      for (const double side : {0.5, -0.5}) {  // 30° to either side
        pen(b, true);
        pen(b + WbPoint{back.x * 0.866 + back.y * side, back.y * 0.866 - back.x * side}, false);
      }
    }
  }
}

/// Where the letters of a text are, in pixels.
WbRect lettersOf(const WbText& text, ui::Size size) {
  const auto [layout, scale] = layoutOf(text, size);
  PangoRectangle ink;
  pango_layout_get_extents(layout.get(), &ink, nullptr);
  const WbPoint at = onScreen(text.at, size);
  // Pango measures in units of 1/PANGO_SCALE pixel and at the common font size; `unit` undoes
  // both.
  const double unit = scale / PANGO_SCALE, left = at.x + ink.x * unit, top = at.y + ink.y * unit;
  return {left, top, left + ink.width * unit, top + ink.height * unit};
}

bool isHit(const WbOp& mark, const Segment& eraser, double radius, ui::Size size) {
  if (const auto* text = mark.as<WbText>()) {
    // Measuring takes a while; most texts begin further right or below.
    const WbPoint at = onScreen(text->at, size);
    // The margin, 18 pixels at a height of 900, allows for letters that reach a little left of or
    // above the text's position.
    const double near = radius + size.height * 0.02;
    if (std::max(eraser.from.x, eraser.to.x) + near < at.x || std::max(eraser.from.y, eraser.to.y) + near < at.y) {
      return false;
    }
    const WbRect box = lettersOf(*text, size);
    const auto isInside = [&](WbPoint p) {
      return p.x >= box.left && p.x <= box.right && p.y >= box.top && p.y <= box.bottom;
    };
    const WbPoint corners[] = {
        {box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
    // An eraser that moves entirely within the box may be far from all four edges. One that starts
    // outside has to come near an edge to touch the text.
    bool hit = isInside(eraser.from);
    for (int i = 0; i < 4; ++i) hit |= Segment{corners[i], corners[(i + 1) % 4]}.distanceTo(eraser) <= radius;
    return hit;
  }
  // Distances are measured to the middle of the line, so half its width is added to the eraser's
  // radius.
  const double reach = radius + lineWidthOf(mark, size) / 2;
  const auto [left, right] = std::minmax(eraser.from.x, eraser.to.x);
  const auto [top, bottom] = std::minmax(eraser.from.y, eraser.to.y);
  const auto isNear = [&](WbPoint a, WbPoint b) {  // most aren't, and this is quickly told
    return std::max(a.x, b.x) >= left - reach && std::min(a.x, b.x) <= right + reach &&
           std::max(a.y, b.y) >= top - reach && std::min(a.y, b.y) <= bottom + reach;
  };
  bool hit = false;
  WbPoint last;
  trace(mark, size, [&](WbPoint to, bool begins) {
    // When the pen was lifted, there is no line between the last point and this one.
    hit = hit || (!begins && isNear(last, to) && eraser.distanceTo(Segment{last, to}) <= reach);
    last = to;
  });
  return hit;
}

}  // namespace

std::vector<WbMark> hitTest(const std::vector<WbMark>& marks, WbPoint from, WbPoint to, double radius, ui::Size size) {
  const Segment eraser{onScreen(from, size), onScreen(to, size)};
  std::vector<WbMark> hit;
  // The marks found keep their order. A radius of 0.02 is 18 pixels at a height of 900.
  std::ranges::copy_if(marks, std::back_inserter(hit),
                       [&](const WbMark& mark) { return isHit(*mark, eraser, radius * size.height, size); });
  return hit;
}

std::optional<WbRect> boundsOf(const WbOp& mark, ui::Size size) {
  constexpr double kFar = 1e9;
  // Inside out at first, so that any point replaces all four sides. If nothing is drawn, left
  // stays greater than right, which is told below as nothing.
  WbRect bounds{kFar, kFar, -kFar, -kFar};
  if (const auto* text = mark.as<WbText>()) {
    if (!text->text.empty()) bounds = lettersOf(*text, size);
  } else {
    const double half = lineWidthOf(mark, size) / 2;
    trace(mark, size, [&](WbPoint to, bool) {
      bounds = {std::min(bounds.left, to.x - half), std::min(bounds.top, to.y - half),
                std::max(bounds.right, to.x + half), std::max(bounds.bottom, to.y + half)};
    });
  }
  if (bounds.left > bounds.right) return std::nullopt;
  return WbRect{bounds.left / size.width, bounds.top / size.height, bounds.right / size.width,
                bounds.bottom / size.height};
}

std::optional<WbRect> contentBounds(const std::vector<WbMark>& marks, ui::Size size) {
  std::optional<WbRect> all;
  for (const WbMark& mark : marks) {
    const auto own = boundsOf(*mark, size);
    // Marks without ink neither start nor widen the result.
    if (!all) {
      all = own;
    } else if (own) {
      all = {std::min(all->left, own->left), std::min(all->top, own->top), std::max(all->right, own->right),
             std::max(all->bottom, own->bottom)};
    }
  }
  return all;
}

void trace(const WbOp& mark, ui::Size size, const std::function<void(WbPoint, bool)>& pen) {
  // Texts have no lines: for them the pen is never called.
  if (const auto* shape = mark.as<WbShape>()) return traceShape(*shape, size, pen);
  const auto* stroke = mark.as<WbStroke>();
  if (!stroke || stroke->points.empty()) return;
  pen(onScreen(stroke->points.front(), size), true);
  if (stroke->points.size() == 1) pen(onScreen(stroke->points.front(), size), false);  // a dot
  for (std::size_t i = 1; i < stroke->points.size(); ++i) pen(onScreen(stroke->points[i], size), false);
}

double lineWidthOf(const WbOp& mark, ui::Size size) {
  const auto* stroke = mark.as<WbStroke>();
  const auto* shape = mark.as<WbShape>();
  const double width = stroke ? stroke->width : shape ? shape->width : 0;
  // Widths are parts of the shorter side: 0.005 of 900 gives 4.5 pixels. The limits keep thin
  // lines visible and bound thick ones.
  return std::clamp(width * std::min(size.width, size.height), 1., 200.);
}

WbLayout layoutOf(const WbText& text, ui::Size size) {
  PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);  // so that a text is equally wide at every zoom
  cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
  pango_cairo_context_set_font_options(context, options);
  cairo_font_options_destroy(options);
  pango_context_set_round_glyph_positions(context, FALSE);
  pango_context_set_base_dir(context, PANGO_DIRECTION_LTR);

  std::unique_ptr<PangoLayout, void (*)(gpointer)> layout(pango_layout_new(context), g_object_unref);
  // The layout holds its own reference to the context.
  g_object_unref(context);
  PangoFontDescription* font = pango_font_description_from_string("Inter, Noto Sans Arabic UI, sans-serif Medium");
  constexpr double kPixels = 32;
  // A size of 0.04 on a canvas of 1600 by 900 means 36 pixels, thus a scale of 36 / 32 = 1.125.
  const double scale = std::clamp(text.size * std::min(size.width, size.height), 8., 200.) / kPixels;
  pango_font_description_set_absolute_size(font, kPixels * PANGO_SCALE);
  pango_layout_set_font_description(layout.get(), font);
  pango_font_description_free(font);
  pango_layout_set_auto_dir(layout.get(), FALSE);
  pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
  // Lines break at the canvas's width, converted to the unscaled layout: 1600 / 1.125 is about
  // 1422 pixels, which paintLayout() stretches to 1600 again.
  pango_layout_set_width(layout.get(), static_cast<int>(size.width / scale * PANGO_SCALE));
  constexpr ui::TextLimit kLongest{300, 10};  // one can enter 120 letters, and a board may have thousands of texts
  pango_layout_set_text(layout.get(), ui::shortened(text.text, kLongest).c_str(), -1);
  return {std::move(layout), scale};
}

void paintLayout(cairo_t* cr, const WbLayout& text, WbPoint pixel) {
  cairo_save(cr);
  cairo_translate(cr, pixel.x, pixel.y);
  cairo_scale(cr, text.scale, text.scale);
  // Pango puts the layout's upper left corner at the current point, which has to be set after the
  // transformation to land on `pixel`.
  cairo_move_to(cr, 0, 0);
  pango_cairo_show_layout(cr, text.layout.get());
  cairo_restore(cr);
}

}  // namespace app
