/*
 * Resizes, blends, blurs and erodes packed 8-bit pictures. Templates over the number of channels
 * serve both colour and grey, and the two operations that take a mask share mix(), which treats a
 * pixel as one 32-bit word. Blur and erosion go along the rows into a scratch buffer and down the
 * columns back into the picture, so the scratch must be as large as the picture. smoothBlurBGRA()
 * gets a wide blur cheaply by working on a reduced copy.
 */
#include "background_engine/image_ops.h"

#include <libyuv.h>

#include <algorithm>
#include <cstring>
#include <vector>

namespace bg_engine {
namespace {

// Positions are 16.16 fixed point; weights take the upper 8 bits of the fraction.
template <int kChannels>
void resizeBilinear(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh) {
  if (dw <= 0 || dh <= 0) return;
  if (sw == dw && sh == dh) {
    std::memcpy(dst, src, size_t(sw) * sh * kChannels);
    return;
  }
  // From 4 to 8 columns the step is 32768, half a pixel: j = 3 lies at 1.5 and takes pixels 1 and
  // 2 in equal parts. The source sides must stay below 65536 to fit the shift.
  const uint32_t stepX = (uint32_t(sw) << 16) / dw, stepY = (uint32_t(sh) << 16) / dh;
  for (int i = 0; i < dh; ++i) {
    const uint32_t posY = stepY * i, fy = posY >> 8 & 255;
    // At the lower edge both rows are the same one, so nothing is read past the end.
    const int y0 = std::min<int>(posY >> 16, sh - 1), y1 = std::min(y0 + 1, sh - 1);
    const uint8_t* above = src + size_t(y0) * sw * kChannels;
    const uint8_t* below = src + size_t(y1) * sw * kChannels;
    for (int j = 0; j < dw; ++j) {
      const uint32_t posX = stepX * j, fx = posX >> 8 & 255;
      const int x0 = std::min<int>(posX >> 16, sw - 1) * kChannels;
      const int x1 = std::min<int>((posX >> 16) + 1, sw - 1) * kChannels;
      for (int c = 0; c < kChannels; ++c) {
        // The two pairs of weights multiply to 65536 in total, which the final shift by 16
        // removes; the 32768 added there rounds to the nearest.
        const uint32_t top = (256 - fx) * above[x0 + c] + fx * above[x1 + c];
        const uint32_t bottom = (256 - fx) * below[x0 + c] + fx * below[x1 + c];
        *dst++ = ((256 - fy) * top + fy * bottom + 32768) >> 16;
      }
    }
  }
}

// Means of three, edges repeated, first along the rows and then down the columns.
template <int kChannels>
void boxBlur3x3(uint8_t* picture, uint8_t* scratch, int width, int height) {
  // Such a small picture stays as it is.
  if (width < 3 || height < 3) return;
  const int stride = width * kChannels;
  // The 1 rounds to the nearest: a sum of 5 gives 2, a sum of 4 gives 1.
  const auto mean = [](unsigned a, unsigned b, unsigned c) { return uint8_t((a + b + c + 1) / 3); };
  for (int y = 0; y < height; ++y) {
    const uint8_t* in = picture + size_t(y) * stride;
    uint8_t* out = scratch + size_t(y) * stride;
    for (int i = 0; i < kChannels; ++i) {
      // The same channel in the row's last pixel: byte 37 for channel 1 of ten pixels with four
      // channels.
      const int last = stride - kChannels + i;
      out[i] = mean(in[i], in[i], in[i + kChannels]);
      out[last] = mean(in[last - kChannels], in[last], in[last]);
    }
    for (int i = kChannels; i < stride - kChannels; ++i) {
      out[i] = mean(in[i - kChannels], in[i], in[i + kChannels]);
    }
  }
  // Reads only the scratch, so overwriting a row of the picture doesn't disturb the next one.
  for (int y = 0; y < height; ++y) {
    const uint8_t* in = scratch + size_t(y) * stride;
    const uint8_t* above = y > 0 ? in - stride : in;
    const uint8_t* below = y < height - 1 ? in + stride : in;
    uint8_t* out = picture + size_t(y) * stride;
    for (int i = 0; i < stride; ++i) out[i] = mean(above[i], in[i], below[i]);
  }
}

}  // namespace

// Two channels of a pixel at a time: (a m + b (255 - m)) / 255 for each.
static uint32_t mix(uint32_t a, uint32_t b, uint32_t m) {
  // Every second byte, which leaves each value 8 spare bits. The largest sum, 255 x 255, still
  // fits into 16 bits and doesn't spill into its neighbour.
  constexpr uint32_t kEven = 0x00ff00ff;
  const auto scaled = [&](int shift) {
    const uint32_t sum = (a >> shift & kEven) * m + (b >> shift & kEven) * (255 - m);
    // Replaces a division by 255. For a = 200, b = 100 and m = 128 the sum is 38300; adding 1 and
    // 149 makes 38450, and the upper byte is 150.
    return sum + 0x00010001 + (sum >> 8 & kEven);  // 256 times the result
  };
  // The odd bytes already stand in their final place and only need the mask.
  return (scaled(0) >> 8 & kEven) | (scaled(8) & ~kEven);
}

// Mask 255 keeps the frame's pixel, 0 takes the background's.
FOR_EVERY_PIXEL
void blendWithBackground(uint8_t* frame, const uint8_t* back, const uint8_t* mask, int pixels) {
  auto* front = reinterpret_cast<uint32_t*>(frame);
  const auto* behind = reinterpret_cast<const uint32_t*>(back);
  for (int i = 0; i < pixels; ++i) front[i] = mix(front[i], behind[i], mask[i]);
}

// The reverse of blending: mask 255 leaves nothing, not even alpha, and 0 keeps the pixel. Colours
// and alpha shrink alike, which smoothBlurBGRA() relies on.
FOR_EVERY_PIXEL
void cutOutBGRA(const uint8_t* frame, const uint8_t* mask, int pixels, uint8_t* out) {
  const auto* from = reinterpret_cast<const uint32_t*>(frame);
  auto* to = reinterpret_cast<uint32_t*>(out);
  for (int i = 0; i < pixels; ++i) to[i] = mix(0, from[i], mask[i]);
}

FOR_EVERY_PIXEL
void brightnessOfBGRA(const uint8_t* picture, int pixels, uint8_t* out) {
  for (int i = 0; i < pixels; ++i) {
    // The weights 1, 5 and 2 add up to 8, so the shift keeps the result within 255. B 80, G 160, R
    // 40 gives 960 / 8 = 120.
    out[i] = (picture[i * 4] + 5 * picture[i * 4 + 1] + 2 * picture[i * 4 + 2]) >> 3;
  }
}

void resizeBilinearBGRA(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh) {
  resizeBilinear<4>(src, sw, sh, dst, dw, dh);
}

void resizeBilinearGray(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh) {
  resizeBilinear<1>(src, sw, sh, dst, dw, dh);
}

void coverResizeBGRA(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh) {
  // Compares the two shapes without dividing. For 1920 x 1080 into 640 x 640 `across` is the
  // smaller, so the sides are cut: 1080 columns remain, from column 420 on.
  const int64_t across = int64_t{dw} * sh, down = int64_t{sw} * dh;
  if (across == down) return resizeBilinearBGRA(src, sw, sh, dst, dw, dh);

  const int width = across < down ? std::max<int64_t>(across / dh, 1) : sw;
  const int height = across < down ? sh : std::max<int64_t>(down / dw, 1);
  const uint8_t* corner = src + (size_t((sh - height) / 2) * sw + (sw - width) / 2) * 4;
  std::vector<uint8_t> crop(size_t(width) * height * 4);
  libyuv::ARGBCopy(corner, sw * 4, crop.data(), width * 4, width, height);
  resizeBilinearBGRA(crop.data(), width, height, dst, dw, dh);
}

void boxBlur3x3BGRA(uint8_t* picture, uint8_t* scratch, int width, int height) {
  boxBlur3x3<4>(picture, scratch, width, height);
}

void boxBlur3x3Gray(uint8_t* picture, uint8_t* scratch, int width, int height) {
  boxBlur3x3<1>(picture, scratch, width, height);
}

// At least 2 on each side, however small the picture: 5 by 16 gives 2, not 0.
int reducedSide(int side, int factor) { return std::max(side / std::max(factor, 2), 2); }

void smoothBlurBGRA(uint8_t* picture, int width, int height, int factor, int passes, uint8_t* small,
                    uint8_t* smallScratch) {
  const int sw = reducedSide(width, factor), sh = reducedSide(height, factor);
  libyuv::ARGBScale(picture, width * 4, width, height, small, sw * 4, sw, sh, libyuv::kFilterBox);
  for (int i = 0; i < passes; ++i) boxBlur3x3BGRA(small, smallScratch, sw, sh);
  // Divides the colours by alpha again, so that cut-out pixels don't darken the mean. If half of a
  // block is cut out and the rest is 200, the reduced pixel has colour 100 and alpha 128, and
  // comes back to about 200. An opaque picture isn't changed by this.
  libyuv::ARGBUnattenuate(small, sw * 4, small, sw * 4, sw, sh);
  libyuv::ARGBScale(small, sw * 4, sw, sh, picture, width * 4, width, height, libyuv::kFilterBilinear);
}

// Gives each pixel the smallest value in its 3 x 3 neighbourhood, so bright areas lose one pixel
// all around.
FOR_EVERY_PIXEL
void erodeGray3x3(uint8_t* picture, uint8_t* scratch, int width, int height) {
  if (width < 1 || height < 1) return;
  for (int y = 0; y < height; ++y) {
    const uint8_t* in = picture + size_t(y) * width;
    uint8_t* out = scratch + size_t(y) * width;
    // With a width of 1 the neighbour is the pixel itself.
    out[0] = std::min(in[0], in[std::min(1, width - 1)]);
    out[width - 1] = std::min(in[width - 1], in[std::max(0, width - 2)]);
    for (int x = 1; x < width - 1; ++x) out[x] = std::min({in[x - 1], in[x], in[x + 1]});
  }
  for (int y = 0; y < height; ++y) {
    const uint8_t* in = scratch + size_t(y) * width;
    const uint8_t* above = y > 0 ? in - width : in;
    const uint8_t* below = y < height - 1 ? in + width : in;
    uint8_t* out = picture + size_t(y) * width;
    for (int x = 0; x < width; ++x) out[x] = std::min({above[x], in[x], below[x]});
  }
}

}  // namespace bg_engine
