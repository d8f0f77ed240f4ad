/*
 * Lays out tiles in one line, upright or lying, with equal gaps. Upright, the width sets each
 * tile's height at 16:9; lying, tiles have a fixed width and take the strip's height. The length
 * of the whole line serves both the size requests and the choice of an upright width.
 */
#include "ui/widgets/room/stage/tile_strip.h"

#include <cmath>

#include "ui/widgets/room/stage/gallery_layout.h"

using namespace ui;

namespace app {

constexpr int kLyingWidth = 160;

static int heightOf(int width) { return int(std::lround(width * 9 / 16.0)); }

void TileStrip::show(const Participants& participants, const RoomScene& scene) {
  const auto before = std::exchange(tiles_, showTiles(root(), tiles_, participants, scene));
  // Compares the tiles and their order, so an update of the same people costs no new layout.
  if (tiles_ != before) gtk_widget_queue_resize(root());
}

void TileStrip::setUpright(bool isUpright) {
  isUpright_ = isUpright;
  gtk_widget_queue_resize(root());
}

// Three tiles of 90 need 270 and two gaps. Without tiles the sum would be minus one gap, hence the
// limit.
int TileStrip::lengthOfAll(int each) const { return std::max(0, int(tiles_.size()) * (each + kTileGap) - kTileGap); }

Size TileStrip::minimum() const {
  Custom::minimum();  // GTK wants every child to be asked
  return isUpright_ ? Size{} : Size{lengthOfAll(kLyingWidth), 0};
}

int TileStrip::heightFor(int width) const { return isUpright_ ? lengthOfAll(heightOf(width)) : -1; }

int TileStrip::uprightWidth(int width, int height) const {
  constexpr int kScrollBar = 10;
  // Takes the widest that fits. From 211 down to 201, each tile's height shrinks from 119 to 113.
  for (int less = 0; less <= kScrollBar; ++less)
    if (lengthOfAll(heightOf(width - less)) <= height) return width - less;
  return width;
}

void TileStrip::layout(const GtkAllocation& area) {
  const Size tile = isUpright_ ? Size{area.width, heightOf(area.width)} : Size{kLyingWidth, area.height};
  for (int i = 0; i < int(tiles_.size()); ++i) {
    const int before = i * ((isUpright_ ? tile.height : tile.width) + kTileGap);
    GtkAllocation box{area.x, area.y, tile.width, tile.height};
    if (isUpright_)
      box.y += before;
    else
      box.x += rtl() ? area.width - before - tile.width : before;
    gtk_widget_size_allocate(tiles_[i]->root(), &box);
  }
}

}  // namespace app
