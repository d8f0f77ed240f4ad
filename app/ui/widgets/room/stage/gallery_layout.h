// How the tiles of a meeting share an area: all alike, 16 : 9, and as large as possible.
#pragma once

#include <vector>

#include "toolkit/widgets/geometry.h"

namespace app {

constexpr int kTileGap = 8;

struct GalleryLayout {
  int columns = 1;
  double tileWidth = 0, tileHeight = 0;
};

GalleryLayout solveGalleryLayout(int count, double width, double height);

/// Where `count` tiles stand, row by row, in the middle of the area. They are as large as if there
/// were `slots` of them, so that they keep their size on a last page that isn't full.
std::vector<ui::Rect> placeGallery(int count, int slots, ui::Rect area, bool rtl);

/// The same in a narrow window: they share all of the area, whatever shape that gives them.
std::vector<ui::Rect> placeEvenly(int count, int slots, ui::Rect area, bool rtl);

/// Where the user's own picture floats over that of the only other one.
ui::Rect placeSelfView(ui::Rect area, bool rtl);

}  // namespace app
