#include "media/scale.h"

#include <libyuv.h>
#include <tmmintrin.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

namespace media {
namespace {

constexpr int kBlock = 8;  // pixels that are made at a time

/// Where the pixels of one block come from: each is a mixture of two neighbours.
struct Block {
  int start;                                   // in the old row
  alignas(16) std::array<int8_t, 16> pairs{};  // the neighbours' places after that
  alignas(16) std::array<int8_t, 16> weights{};
};

/// The old place of a new pixel's middle, as a whole number and 64ths.
std::pair<int, int> placeOf(int pixel, int from, int to) {
  const double place = std::clamp((pixel + 0.5) * from / to - 0.5, 0., from - 1.);
  const int whole = std::min(static_cast<int>(place), from - 2);
  return {whole, static_cast<int>((place - whole) * 64 + 0.5)};
}

std::vector<Block> blocksFor(int from, int to) {
  std::vector<Block> blocks((to + kBlock - 1) / kBlock);
  for (int pixel = 0; pixel < to; ++pixel) {
    const auto [place, rest] = placeOf(pixel, from, to);
    auto& block = blocks[pixel / kBlock];
    const int i = pixel % kBlock;
    if (!i) block.start = place;
    block.pairs[2 * i] = static_cast<int8_t>(place - block.start);
    block.pairs[2 * i + 1] = static_cast<int8_t>(place - block.start + 1);
    block.weights[2 * i] = static_cast<int8_t>(64 - rest);
    block.weights[2 * i + 1] = static_cast<int8_t>(rest);
  }
  return blocks;
}

/// `row` has to go on for 16 bytes after its end.
__attribute__((target("ssse3"))) void scaleRow(const uint8_t* row, const std::vector<Block>& blocks, uint8_t* to,
                                               int width) {
  const __m128i half = _mm_set1_epi16(32);
  for (const auto& block : blocks) {
    const auto old = _mm_loadu_si128(reinterpret_cast<const __m128i*>(row + block.start));
    const auto pairs = _mm_shuffle_epi8(old, *reinterpret_cast<const __m128i*>(block.pairs.data()));
    const auto sums = _mm_maddubs_epi16(pairs, *reinterpret_cast<const __m128i*>(block.weights.data()));
    const auto made = _mm_packus_epi16(_mm_srli_epi16(_mm_add_epi16(sums, half), 6), half);
    const auto pixels = _mm_cvtsi128_si64(made);
    if (width >= kBlock)
      std::memcpy(to, &pixels, kBlock);
    else
      std::memcpy(to, &pixels, width);
    to += kBlock, width -= kBlock;
  }
}

template <class Pixel>
struct Plane {
  Pixel* pixels;
  int stride, width, height;
};
using Old = Plane<const uint8_t>;
using New = Plane<uint8_t>;

/// To more than half the width. For most such sizes libyuv makes two pixels at a time.
void mix(const Old& from, const New& to) {
  const auto blocks = blocksFor(from.width, to.width);
  std::vector<uint8_t> row(from.width + 16);
  for (int y = 0; y < to.height; ++y) {
    const auto [place, rest] = placeOf(y, from.height, to.height);
    const uint8_t* above = from.pixels + place * from.stride;
    libyuv::InterpolatePlane(above, from.stride, above + from.stride, from.stride, row.data(), from.width, from.width,
                             1, std::min(255, rest * 4));
    scaleRow(row.data(), blocks, to.pixels + y * to.stride, to.width);
  }
}

void scaleByLibrary(const Old& from, const New& to) {
  libyuv::ScalePlane(from.pixels, from.stride, from.width, from.height, to.pixels, to.stride, to.width, to.height,
                     libyuv::kFilterBox);
}

void scalePlane(const Old& from, const New& to) {
  // First halves the picture as often as possible: libyuv does that in a moment, but is slow with other small sizes.
  const int width = from.width / 2, height = from.height / 2;
  if (width >= to.width && height >= to.height) {
    const Old even{from.pixels, from.stride, 2 * width, 2 * height};
    if (width == to.width && height == to.height) return scaleByLibrary(even, to);
    const auto half = std::make_unique_for_overwrite<uint8_t[]>(width * height);
    scaleByLibrary(even, {half.get(), width, width, height});
    return scalePlane({half.get(), width, width, height}, to);
  }
  const bool canMix =
      from.width < 2 * to.width && std::min(from.width, from.height) > 1 && __builtin_cpu_supports("ssse3");
  canMix ? mix(from, to) : scaleByLibrary(from, to);
}

}  // namespace

void scale(const Planes& from, FrameBuffer& to) {
  for (int i = 0; i < 3; ++i) {
    const auto part = [&](int length) { return i ? (length + 1) / 2 : length; };
    scalePlane({from.plane[i], from.stride[i], part(from.width), part(from.height)},
               {to.data(i), to.stride[i], part(to.width), part(to.height)});
  }
}

}  // namespace media
