/*
 * Converts whiteboard operations to and from the JSON in which they travel and are kept. Writing
 * puts the common keys first and then adds the kind "t" with its own keys. Reading goes through a
 * Reader, which notes damage in a flag instead of stopping, so the functions for each kind can
 * read straight on. WbOp::fromJson looks at that flag at the end and rejects the whole operation
 * if it is set.
 */
#include "data/models/whiteboard_ops.h"

#include <glib.h>

#include <array>

#include "data/records/define_record.h"

namespace app {
namespace {

constexpr int kMostLetters = 120;
constexpr std::size_t kLongestId = 500;

// In the order of WbShapeKind, since reading and writing convert between index and enum value.
constexpr std::array kShapeKinds{"rect", "ellipse", "line", "arrow"};

// Joins several lambdas into one overloaded visitor for std::visit.
template <class... Kinds>
struct By : Kinds... {
  using Kinds::operator()...;
};

/// Four decimals are fine enough to draw, and keep packets small.
double rounded(double value) { return std::round(value * 10'000) / 10'000; }

Value toJson(WbPoint point) { return ValueList{rounded(point.x), rounded(point.y)}; }

/// Marks and joiners don't count: they make one letter with what stands before them.
int lettersOf(const std::string& text) {
  // Needs valid UTF-8, which textIn checks first. An "e" followed by a combining accent counts as
  // one letter.
  int letters = 0;
  for (const char* at = text.c_str(); *at; at = g_utf8_next_char(at)) {
    const gunichar letter = g_utf8_get_char(at);
    if (!g_unichar_ismark(letter) && !g_unichar_iszerowidth(letter)) ++letters;
  }
  return letters;
}

/// Reads one field after another. What is missing has its default; what is of another kind damages the whole.
struct Reader {
  const Value& json;
  bool damaged = false;

  template <class T>
  T get(const char* key, T value) {
    const Value* entry = json.at(key);
    std::string problem;
    if (entry && !entry->isNull() && !Codec<T>::read(*entry, value, {false, problem})) damaged = true;
    return value;
  }
  std::vector<WbPoint> points(const char* key) {
    auto points = wbPointsFromJson(json.at(key));
    if (!points || points->size() > kMostWbPoints) damaged = true;
    return std::move(points).value_or(std::vector<WbPoint>());
  }
  WbPoint point(const char* key) {
    // A single point is a row of two numbers, so it passes the same checks as a stroke. If it is
    // missing, it is (0, 0).
    const auto found = points(key);
    return found.empty() ? WbPoint() : found.front();
  }
  // Never sets damaged: a tool that isn't recognised simply reads as a pen.
  bool says(const char* key, std::string_view text) const {
    const auto* found = json.get<std::string>(key);
    return found && *found == text;
  }
};

WbStroke strokeIn(Reader& from) {
  return {.color = from.get("c", WbStroke().color),
          .width = from.get("w", WbStroke().width),
          .tool = from.says("tl", "highlighter") ? WbStrokeTool::highlighter : WbStrokeTool::pen,
          .points = from.points("p")};
}

WbShape shapeIn(Reader& from) {
  WbShape shape{.color = from.get("c", WbShape().color),
                .width = from.get("w", WbShape().width),
                .a = from.point("a"),
                .b = from.point("b")};
  // If no name matches, the shape keeps its default kind, a rectangle.
  for (std::size_t i = 0; i < kShapeKinds.size(); ++i) {
    if (from.says("k", kShapeKinds[i])) shape.kind = static_cast<WbShapeKind>(i);
  }
  return shape;
}

WbText textIn(Reader& from) {
  WbText text{.color = from.get("c", WbText().color),
              .size = from.get("sz", WbText().size),
              .at = from.point("at"),
              .text = from.get("s", std::string())};
  // The order matters: lettersOf steps by lead bytes and could run past the end of malformed text.
  if (!g_utf8_validate(text.text.data(), static_cast<gssize>(text.text.size()), nullptr) ||
      lettersOf(text.text) > kMostLetters) {
    from.damaged = true;
  }
  return text;
}

WbErase eraseIn(Reader& from) {
  WbErase erase;
  for (const Value& id : from.get("ids", ValueList())) {
    // Entries that aren't strings are skipped, and the other ids still count.
    if (const auto* text = id.as<std::string>()) erase.ids.push_back(*text);
  }
  return erase;
}

}  // namespace

Value wbPointsToJson(const std::vector<WbPoint>& points) {
  ValueList numbers;
  numbers.reserve(points.size() * 2);
  for (const WbPoint& point : points) {
    numbers.emplace_back(rounded(point.x));
    numbers.emplace_back(rounded(point.y));
  }
  return numbers;
}

std::optional<std::vector<WbPoint>> wbPointsFromJson(const Value* json) {
  std::vector<WbPoint> points;
  const auto* numbers = json ? json->as<ValueList>() : nullptr;
  // A missing row gives no points, which is not damage; nullopt is kept for bad numbers.
  if (!numbers) return points;
  points.reserve(numbers->size() / 2);
  std::string problem;
  const auto read = [&](const Value& from, double& to) {
    // A null leaves the coordinate at 0. The comparison also fails for NaN, so that is rejected
    // too.
    return from.isNull() || (Codec<double>::read(from, to, {false, problem}) && std::abs(to) <= kFurthestWbPoint);
  };
  // Takes numbers in pairs; an odd one at the end is ignored, so five numbers give two points.
  for (std::size_t i = 0; i + 1 < numbers->size(); i += 2) {
    WbPoint& point = points.emplace_back();
    if (!read((*numbers)[i], point.x) || !read((*numbers)[i + 1], point.y)) return std::nullopt;
  }
  return points;
}

Value WbOp::toJson() const {
  ValueMap json{{"id", id}, {"by", by}, {"ep", epoch}};
  const auto add = [&](const char* kind, ValueMap own) {
    json["t"] = kind;
    json.merge(own);
  };
  // Widened because an opaque colour doesn't fit a signed 32-bit integer: 0xFFFFFFFF is written as
  // 4294967295.
  const auto color = [](const auto& mark) { return std::int64_t{mark.color}; };
  std::visit(By{[&](const WbStroke& stroke) {
                  add("s", {{"c", color(stroke)},
                            {"w", stroke.width},
                            {"tl", stroke.tool == WbStrokeTool::highlighter ? "highlighter" : "pen"},
                            {"p", wbPointsToJson(stroke.points)}});
                },
                [&](const WbShape& shape) {
                  // Inside this member a plain toJson would find WbOp::toJson, hence the app::
                  // before the calls for points.
                  add("h", {{"c", color(shape)},
                            {"w", shape.width},
                            {"k", kShapeKinds[static_cast<std::size_t>(shape.kind)]},
                            {"a", app::toJson(shape.a)},
                            {"b", app::toJson(shape.b)}});
                },
                [&](const WbText& text) {
                  add("x", {{"c", color(text)}, {"sz", text.size}, {"at", app::toJson(text.at)}, {"s", text.text}});
                },
                [&](const WbErase& erase) { add("e", {{"ids", ValueList(erase.ids.begin(), erase.ids.end())}}); },
                [&](const WbClear&) { add("c", {}); }},
             what);
  return json;
}

std::optional<WbOp> WbOp::fromJson(const Value& json) {
  Reader from{json};
  WbOp op{.id = from.get("id", std::string()),
          .by = from.get("by", std::string()),
          .epoch = from.get("ep", std::int64_t{0})};
  if (op.id.empty() || op.id.size() > kLongestId || op.epoch < 0 || op.epoch > kLastWbEpoch) return std::nullopt;
  if (from.says("t", "s")) {
    op.what = strokeIn(from);
  } else if (from.says("t", "h")) {
    op.what = shapeIn(from);
  } else if (from.says("t", "x")) {
    op.what = textIn(from);
  } else if (from.says("t", "e")) {
    op.what = eraseIn(from);
  } else if (from.says("t", "c")) {
    op.what = WbClear();
  } else {
    return std::nullopt;
  }
  // Checked only now, because the functions for each kind may have set the flag as well as the
  // common fields.
  if (from.damaged) return std::nullopt;
  return op;
}

}  // namespace app
