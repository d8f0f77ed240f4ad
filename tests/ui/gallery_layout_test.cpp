/*
 * Checks the arithmetic that turns a number of people and an area into tile rectangles, without
 * opening a window. One solver picks columns and tile size, and three placing functions return
 * whole-pixel rectangles in the order of the people.
 */
#include "ui/widgets/room/stage/gallery_layout.h"

#include <gtest/gtest.h>

using namespace app;
using ui::Rect;

namespace {

TEST(GalleryLayout, MakesTilesAsLargeAsTheAreaAllows) {
  // With gaps of 8, five in 1600 x 900 get (1600 - 16) / 3 = 528 in three columns. Two columns
  // need three rows, whose height allows only about 524.
  const struct {
    int count;
    double width, height;
    int columns;
    double tileWidth;
  } kCases[] = {
      {0, 1600, 900, 1, 1600},  // as for one
      {1, 1600, 450, 1, 800},
      {2, 1000, 400, 2, 496},
      {2, 400, 1000, 1, 400},
      {5, 1600, 900, 3, 528},
      {9, 1280, 600, 3, 194.666667 * 16 / 9},
      {3, 10, 400, 1, 10},  // narrower than the gaps
      {4, -5, -5, 1, 1},    // no room at all
  };
  for (const auto& [count, width, height, columns, tileWidth] : kCases) {
    SCOPED_TRACE(std::to_string(count) + " in " + std::to_string(width) + " x " + std::to_string(height));
    const auto layout = solveGalleryLayout(count, width, height);
    EXPECT_EQ(layout.columns, columns);
    EXPECT_NEAR(layout.tileWidth, tileWidth, .01);
    EXPECT_NEAR(layout.tileHeight, tileWidth * 9 / 16, .01);
  }
}

TEST(GalleryLayout, CentresShortRowsAndKeepsTheSizeOnALastPage) {
  const Rect area{16, 60, 1600, 900};
  const auto five = placeGallery(5, 5, area, false);
  // Two rows take 2 * 297 + 8 = 602 of 900, so 149 are left above them: 60 + 149 = 209. The short
  // row takes 1064 of 1600 and starts 268 further in.
  EXPECT_EQ(five[0], (Rect{16, 209, 528, 297}));
  EXPECT_EQ(five[1].x, 16 + 528 + kTileGap);
  EXPECT_EQ(five[3], (Rect{16 + 268, 209 + 297 + kTileGap, 528, 297}));

  const auto mirrored = placeGallery(5, 5, area, true);
  EXPECT_EQ(mirrored[0], five[2]);
  EXPECT_EQ(mirrored[3], five[4]);

  const auto last = placeGallery(1, 9, area, false), full = placeGallery(9, 9, area, false);
  EXPECT_EQ(last[0].width, full[0].width);
  EXPECT_EQ(last[0].x, full[1].x);  // alone, in the middle
}

TEST(GalleryLayout, FloatsTheOwnPictureInTheCornerWhereReadingEnds) {
  const struct {
    // A width of 1000 gives a fifth, but 600 and 2000 do not give 120 and 400: the size is bounded
    // at both ends.
    int width, expected;
  } kCases[] = {{600, 160}, {1000, 200}, {2000, 260}};
  for (const auto& [width, expected] : kCases) {
    const Rect area{10, 20, width, 700};
    const Rect self = placeSelfView(area, false);
    EXPECT_EQ(self.width, expected);
    EXPECT_EQ(area.right() - self.right(), 16);
    EXPECT_EQ(area.bottom() - self.bottom(), 16);
    EXPECT_EQ(placeSelfView(area, true).x, area.x + 16);
  }
}

TEST(GalleryLayout, SharesANarrowWindowEvenly) {
  const Rect lying{0, 0, 800, 400}, upright{0, 0, 400, 800};
  // (800 - 16) / 3 is 261.33, so the second tile starts at 269.33; both are rounded down.
  EXPECT_EQ(placeEvenly(3, 3, upright, false)[1], (Rect{0, 269, 400, 261}));
  EXPECT_EQ(placeEvenly(4, 4, upright, false)[3], (Rect{204, 404, 196, 396}));
  EXPECT_EQ(placeEvenly(4, 4, lying, false)[3], (Rect{606, 0, 194, 400}));
  EXPECT_EQ(placeEvenly(4, 4, lying, true)[3], (Rect{0, 0, 194, 400}));
  EXPECT_EQ(placeEvenly(1, 9, upright, false)[0], (Rect{0, 0, 128, 261}));  // as on the pages before
}

}  // namespace
