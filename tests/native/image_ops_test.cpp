/*
 * Checks the pixel operations behind the background effects on pictures small enough to work out
 * by hand: resizing, blurring, eroding, blending, enlarging a mask and loading a file. Most of
 * them write into buffers that the caller provides, so each test sizes its output and scratch
 * memory first. Colour pixels are four bytes in the order B, G, R, A; masks and grey pictures have
 * one.
 */
#include "background_engine/image_ops.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <vector>

#include "background_engine/guided_upsample.h"
#include "background_engine/image_decode.h"
#include "native/drawn_person.h"
#include "support/temp_folder.h"

using namespace bg_engine;
using Bytes = std::vector<uint8_t>;

namespace {

// Treats the bytes as a grey picture one pixel high, so that only the width matters.
Bytes resized(const Bytes& row, int width) {
  Bytes out(width);
  resizeBilinearGray(row.data(), row.size(), 1, out.data(), width, 1);
  return out;
}

}  // namespace

TEST(ImageOps, ResizesBetweenTheNearestPixels) {
  // Output pixel i is read at i * 3 / 6: pixel 1 at .5 gives 50, and pixel 5 at 2.5 lies beyond
  // the last one and repeats it.
  EXPECT_EQ(resized({0, 100, 200}, 6), (Bytes{0, 50, 100, 150, 200, 200}));
  // Here the step is 2, so only pixels 0 and 2 are read; there is no averaging of those between.
  EXPECT_EQ(resized({0, 100, 200, 50}, 2), (Bytes{0, 200}));
  EXPECT_EQ(resized({7, 8, 9}, 3), (Bytes{7, 8, 9}));

  const Bytes two = {0, 10, 20, 255, 100, 110, 120, 255};
  Bytes four(16);
  resizeBilinearBGRA(two.data(), 2, 1, four.data(), 4, 1);
  EXPECT_EQ(Bytes(four.begin() + 4, four.begin() + 8), (Bytes{50, 60, 70, 255}));
}

TEST(ImageOps, BlursAndErodesUpToTheEdges) {
  Bytes scratch(200 * 4);
  Bytes dot = {0, 0, 0, 0, 9, 0, 0, 0, 0};
  boxBlur3x3Gray(dot.data(), scratch.data(), 3, 3);
  // The 9 is shared among nine pixels, and each of them, even in the corners, gets 1.
  EXPECT_EQ(dot, Bytes(9, 1));
  Bytes narrow = {1, 200, 3, 90, 5, 60, 7, 80, 9, 10};
  const Bytes before = narrow;
  boxBlur3x3Gray(narrow.data(), scratch.data(), 2, 5);
  // Two columns are too narrow for the box, and the picture stays as it was.
  EXPECT_EQ(narrow, before);

  Bytes hole(25, 255);
  // The middle of 5 x 5. Each pixel takes the least value around it, so the hole grows to 3 x 3.
  hole[12] = 0;
  erodeGray3x3(hole.data(), scratch.data(), 5, 5);
  EXPECT_EQ(hole, (Bytes{255, 255, 255, 255, 255, 255, 0,   0,   0,   255, 255, 0,  0,
                         0,   255, 255, 0,   0,   0,   255, 255, 255, 255, 255, 255}));
  Bytes single = {77};
  erodeGray3x3(single.data(), scratch.data(), 1, 1);
  EXPECT_EQ(single, Bytes{77});
}

TEST(ImageOps, CoversWithTheMiddleOfAWiderPicture) {
  Bytes wide(400 * 100 * 4);
  // Brightness rises with the column, in all four bytes alike, so the last byte of the result can
  // be checked as well.
  for (size_t i = 0; i < wide.size(); ++i) wide[i] = i / 4 % 400 * 255 / 399;
  Bytes square(100 * 100 * 4);
  coverResizeBGRA(wide.data(), 400, 100, square.data(), 100, 100);
  // Of 400 columns the middle 100 remain, 150 to 249.
  EXPECT_EQ(square[0], 150 * 255 / 399);
  EXPECT_EQ(square.back(), 249 * 255 / 399);

  Bytes tall(100 * 300 * 4);
  // A row has 400 bytes, so here brightness rises with the row; rows 100 to 199 remain.
  for (size_t i = 0; i < tall.size(); ++i) tall[i] = i / 400 * 255 / 299;
  coverResizeBGRA(tall.data(), 100, 300, square.data(), 100, 100);
  EXPECT_EQ(square[0], 100 * 255 / 299);
  EXPECT_EQ(square.back(), 199 * 255 / 299);
}

TEST(ImageOps, BlendsByTheMask) {
  Bytes frame = {200, 200, 200, 255, 1, 2, 3, 255, 1, 2, 3, 255};
  const Bytes back = {100, 0, 255, 255, 9, 9, 9, 255, 9, 9, 9, 255}, mask = {128, 255, 0};
  blendWithBackground(frame.data(), back.data(), mask.data(), 3);
  // At mask 128 the first byte is (200 * 128 + 100 * 127) / 255 = 150. At 255 the frame stays, at
  // 0 the background takes its place.
  EXPECT_EQ(frame, (Bytes{150, 100, 227, 255, 1, 2, 3, 255, 9, 9, 9, 255}));
}

// Someone in red before a grey wall: no red may be left beside them.
TEST(ImageOps, BlursABackgroundWithoutThePersonsColours) {
  constexpr int kSide = 160;
  Bytes frame(kSide * kSide * 4), mask(kSide * kSide);
  for (int i = 0; i < kSide * kSide; ++i) {
    const bool person = i % kSide >= kSide / 2;
    mask[i] = person ? 255 : 0;
    const Bytes colour = person ? Bytes{0, 0, 255, 255} : Bytes{100, 100, 100, 255};
    std::copy(colour.begin(), colour.end(), &frame[i * 4]);
  }
  Bytes blurred(frame.size()), small(frame.size()), scratch(frame.size());
  // The person has to be cut out before the blur, or their red would spread into the wall.
  cutOutBGRA(frame.data(), mask.data(), kSide * kSide, blurred.data());
  smoothBlurBGRA(blurred.data(), kSide, kSide, 16, 3, small.data(), scratch.data());
  for (int x = 0; x < kSide / 2; ++x) {
    const uint8_t* pixel = &blurred[(kSide * 80 + x) * 4];
    // Red that leaked in would lower the blue and raise the red, most of all at column 79 beside
    // the person.
    EXPECT_NEAR(pixel[0], 100, 2) << x;
    EXPECT_NEAR(pixel[2], 100, 2) << x;
  }

  Bytes tiny(10 * 10 * 4, 50);  // reduced to 2 x 2, which no box fits
  smoothBlurBGRA(tiny.data(), 10, 10, 16, 3, small.data(), scratch.data());
  EXPECT_EQ(reducedSide(10, 16), 2);
}

// The edge of a small mask lies where the brightness changes in the full picture, not on a grid.
TEST(ImageOps, UpsamplesAMaskAlongTheEdgesOfThePicture) {
  constexpr int kLow = 32, kFull = 160, kEdge = 83;
  Bytes lowGuide(kLow * kLow), lowMask(kLow * kLow), guide(kFull * kFull), mask(kFull * kFull);
  for (int i = 0; i < kFull * kFull; ++i) guide[i] = i % kFull < kEdge ? 40 : 200;
  for (int i = 0; i < kLow * kLow; ++i) {
    // Each small column stands for five full ones. Column 16 covers 80 to 84, three dark and two
    // bright: (3 * 40 + 2 * 200) / 5 = 104.
    lowGuide[i] = i % kLow < 16 ? 40 : i % kLow == 16 ? 104 : 200;  // the edge is within column 16
    // The small mask puts all of column 16 outside, so simple enlarging would set the edge near
    // 85; only the guide can bring it to 83.
    lowMask[i] = i % kLow < 17 ? 0 : 255;
  }
  GuidedUpsampler().upsample(lowMask.data(), lowGuide.data(), kLow, kLow, guide.data(), kFull, kFull, mask.data());
  const uint8_t* row = &mask[kFull * 80];
  EXPECT_LT(row[kEdge - 1], 60);
  EXPECT_GT(row[kEdge], 180);
  EXPECT_LT(row[5], 5);
  EXPECT_GT(row[kFull - 5], 250);
}

TEST(ImageDecode, ReadsAPictureOrSaysNo) {
  const TempFolder folder;
  const std::string path = folder / "two.png";
  drawn::savePng(path, {0, 0, 255, 255, 10, 20, 30, 255}, 2, 1);  // red first
  Bytes pixels;
  int width = 0, height = 0;
  EXPECT_TRUE(loadImageBGRA(path, pixels, width, height));
  EXPECT_EQ(pixels, (Bytes{0, 0, 255, 255, 10, 20, 30, 255}));
  EXPECT_EQ(width, 2);

  // Cuts the file within its header, after the PNG signature.
  std::filesystem::resize_file(path, 20);
  EXPECT_FALSE(loadImageBGRA(path, pixels, width, height));
  std::filesystem::remove(path);
  EXPECT_FALSE(loadImageBGRA(path, pixels, width, height));
  // Both failures have left the two pixels of the first load in place.
  EXPECT_EQ(pixels.size(), 8u);
}
