/*
 * Finds the tile size that suits an area and turns it into rectangles of whole pixels. The solver
 * tries every number of rows and keeps the widest tile; placeGallery() centres the result, while
 * placeEvenly() gives up the shape to fill the area. With `rtl`, columns count from the right.
 */
#include "ui/widgets/room/stage/gallery_layout.h"

#include <algorithm>
#include <cmath>

namespace app {

constexpr double kShape = 16. / 9;

GalleryLayout solveGalleryLayout(int count, double width, double height) {
  count = std::max(count, 1);
  GalleryLayout best;
  for (int rows = 1; rows <= count; ++rows) {
    // Rounded up, so that all fit: 7 tiles in 3 rows need 3 columns.
    const int columns = (count + rows - 1) / rows;
    const double columnWidth = (width - (columns - 1) * kTileGap) / columns;
    const double rowHeight = (height - (rows - 1) * kTileGap) / rows;
    // Two tiles in 1608 x 900: one row allows 800 of width, two rows only about 793 because of
    // their height, so one row wins.
    const double tileWidth = std::min(columnWidth, rowHeight * kShape);
    // On a tie the fewer rows stay. Widths that the gaps push below zero never beat the initial 0.
    if (tileWidth > best.tileWidth) best = {columns, tileWidth, tileWidth / kShape};
  }
  if (best.tileWidth > 0) return best;
  width = std::max(width, 1.);  // there is no room for anything
  return {1, width, width / kShape};
}

std::vector<ui::Rect> placeGallery(int count, int slots, ui::Rect area, bool rtl) {
  const auto [columns, exactWidth, exactHeight] = solveGalleryLayout(std::max(count, slots), area.width, area.height);
  // Cut down, not rounded, so that tiles and gaps don't outgrow the area.
  const int width = int(exactWidth), height = int(exactHeight);
  const int rows = (count + columns - 1) / columns;
  const int top = area.y + (area.height - rows * height - (rows - 1) * kTileGap) / 2;
  std::vector<ui::Rect> places;
  for (int i = 0; i < count; ++i) {
    // A last row that isn't full is centred by itself: of 5 tiles in 3 columns, it holds 2.
    const int row = i / columns, inRow = std::min(columns, count - row * columns);
    const int place = rtl ? inRow - 1 - i % columns : i % columns;
    const int left = area.x + (area.width - inRow * width - (inRow - 1) * kTileGap) / 2;
    places.push_back({left + place * (width + kTileGap), top + row * (height + kTileGap), width, height});
  }
  return places;
}

std::vector<ui::Rect> placeEvenly(int count, int slots, ui::Rect area, bool rtl) {
  const bool isLying = area.width > area.height;
  // `slots` must be at least 1, as `columns` divides below. A lying area gets a single row; in a
  // standing one, 3 slots share one column and 5 get 3 columns.
  const int columns = isLying ? slots : slots <= 3 ? 1 : int(std::ceil(std::sqrt(slots)));
  const int rows = (slots + columns - 1) / columns;
  const int width = (area.width - (columns - 1) * kTileGap) / columns;
  const int height = (area.height - (rows - 1) * kTileGap) / rows;
  std::vector<ui::Rect> places;
  for (int i = 0; i < count; ++i) {
    const int column = rtl ? columns - 1 - i % columns : i % columns;
    places.push_back({area.x + column * (width + kTileGap), area.y + i / columns * (height + kTileGap), width, height});
  }
  return places;
}

ui::Rect placeSelfView(ui::Rect area, bool rtl) {
  constexpr int kEdge = 16;
  // An area 1000 wide gives 200 x 112. Below 800 the width stays at 160, above 1300 at 260.
  const int width = std::clamp(area.width / 5, 160, 260), height = width * 9 / 16;
  return {rtl ? area.x + kEdge : area.right() - kEdge - width, area.bottom() - kEdge - height, width, height};
}

}  // namespace app
