// What is done on a meeting's whiteboard, as it travels between the clients and as the service keeps it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "toolkit/channel/value.h"

namespace app {

/// From (0, 0), the board's upper left corner, to (1, 1), its lower right one, however large it is shown.
struct WbPoint {
  double x = 0, y = 0;
  bool operator==(const WbPoint&) const = default;
};

enum class WbStrokeTool { pen, highlighter };
enum class WbShapeKind { rect, ellipse, line, arrow };

// Colours are 0xAARRGGBB. Widths and sizes are parts of the board's height.

struct WbStroke {
  std::uint32_t color = 0xFFFFFFFF;
  double width = 0.004;
  WbStrokeTool tool = WbStrokeTool::pen;
  std::vector<WbPoint> points;
  bool operator==(const WbStroke&) const = default;
};

struct WbShape {
  std::uint32_t color = 0xFFFFFFFF;
  double width = 0.004;
  WbShapeKind kind = WbShapeKind::rect;
  WbPoint a, b;  ///< start and end, or two opposite corners
  bool operator==(const WbShape&) const = default;
};

struct WbText {
  std::uint32_t color = 0xFFFFFFFF;
  double size = 0.03;
  WbPoint at;  ///< its upper left corner
  std::string text;
  bool operator==(const WbText&) const = default;
};

/// Takes marks away, also on boards that they have yet to reach.
struct WbErase {
  std::vector<std::string> ids;
  bool operator==(const WbErase&) const = default;
};

/// Begins a new epoch: what belongs to an older one is gone.
struct WbClear {
  bool operator==(const WbClear&) const = default;
};

struct WbOp {
  std::string id;          ///< never empty; each mark has its own
  std::string by;          ///< the author's identity in the room
  std::int64_t epoch = 0;  ///< of the board on which it was done; of a WbClear, the new one
  std::variant<WbStroke, WbShape, WbText, WbErase, WbClear> what;

  template <class Kind>
  const Kind* as() const {
    return std::get_if<Kind>(&what);
  }
  /// Something to be seen: a stroke, a shape or a text.
  bool isMark() const { return !as<WbErase>() && !as<WbClear>(); }

  Value toJson() const;
  /// Nothing if it is damaged, or beyond what anybody draws: 100 boards away, texts of more than 120 letters,
  /// strokes of more than kMostWbPoints.
  static std::optional<WbOp> fromJson(const Value& json);
  bool operator==(const WbOp&) const = default;
};

constexpr double kFurthestWbPoint = 100;  ///< in boards, in each direction
constexpr std::size_t kMostWbPoints = 100'000;
constexpr std::int64_t kLastWbEpoch = std::int64_t{1} << 53;  ///< larger numbers are not the same to every reader

/// Points as one row of numbers: x, y, x, y, …
Value wbPointsToJson(const std::vector<WbPoint>& points);
/// Nothing if one of them is damaged.
std::optional<std::vector<WbPoint>> wbPointsFromJson(const Value* json);

/// What is chosen in the toolbar.
enum class WbTool { pen, highlighter, rect, ellipse, line, arrow, text, eraser, hand };

struct WbToolState {
  WbTool tool = WbTool::pen;
  std::uint32_t color = 0xFF2B2B2B;
  double width = 0.004;
  static constexpr double textSize = 0.03;
  bool operator==(const WbToolState&) const = default;
};

}  // namespace app
