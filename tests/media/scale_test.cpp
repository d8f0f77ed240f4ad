/*
 * Fills three planes, the second and third at half size, with brightness that grows linearly,
 * scales them to larger, smaller and distorted sizes, and compares each pixel with what the same
 * formula gives there.
 */
#include "media/scale.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// In a picture that gets evenly lighter from corner to corner, every pixel of any size is known.
TEST(Scale, KeepsEvenSlopesEvenInEverySize) {
  constexpr int kWidth = 640, kHeight = 360;
  media::FrameBuffer picture(kWidth, kHeight, 0);
  for (int i = 0; i < 3; ++i) {
    const int width = i ? kWidth / 2 : kWidth, height = i ? kHeight / 2 : kHeight;
    // Measuring at pixel centres makes the formula hold at any size; its values stay between 0 and
    // 250.
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        picture.data(i)[y * width + x] = std::lround(150. * (x + 0.5) / width + 100. * (y + 0.5) / height);
  }
  const std::pair<int, int> sizes[] = {{426, 240}, {639, 359}, {341, 201}, {1001, 563}, {321, 181},
                                       {320, 180}, {213, 120}, {160, 90},  {101, 57},   {40, 300}};
  for (const auto& [width, height] : sizes) {
    media::FrameBuffer scaled(width, height, 0);
    media::scale({picture.plane, picture.stride, kWidth, kHeight}, scaled);
    double worst = 0;
    for (int i = 0; i < 3; ++i) {
      // Odd sizes round up: 101x57 has second and third planes of 51x29.
      const int w = i ? (width + 1) / 2 : width, h = i ? (height + 1) / 2 : height;
      for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x)
          worst = std::max(worst, std::abs(scaled.data(i)[y * w + x] - 150. * (x + 0.5) / w - 100. * (y + 0.5) / h));
    }
    EXPECT_LT(worst, 2.5) << width << "x" << height;
  }
}

}  // namespace
