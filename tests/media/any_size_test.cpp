// Others send whatever they like: a picture may have any size, and the next one another.
#include <gtest/gtest.h>

#include <span>

#include "host/local_recording_scene.h"
#include "media/view.h"

namespace {

constexpr std::pair<int, int> kSizes[] = {{640, 360},   {1, 1},    {2, 2},   {3, 5},     {9, 1},     {1, 9},
                                          {160, 90},    {480, 6},  {17, 2},  {16, 4000}, {4000, 16}, {639, 361},
                                          {8192, 8192}, {90, 160}, {641, 1}, {16383, 2}, {2, 16383}};

/// All white, in the middle of memory that isn't: whoever reads beside it makes something dark.
media::FramePtr white(int width, int height) {
  // The planes point into these vectors, so the memory lives as long as the frame, and the vectors
  // mustn't be resized once the pointers are set.
  struct Part : media::Frame {
    std::vector<uint8_t> memory[3];
  };
  const auto part = std::make_shared<Part>();
  part->width = width, part->height = height;
  for (int i = 0; i < 3; ++i) {
    // The two colour planes have half the size, rounded up: a picture of 639x361 has 320x181
    // there, and one of 1x1 still has a pixel.
    const int w = i ? (width + 1) / 2 : width, h = i ? (height + 1) / 2 : height;
    const size_t stride = w + 64;
    // resize() fills with zeros, which stay as 32 bytes on both sides of each row and as one row
    // above and below. With w = 640 the stride is 704, and the first pixel is at 704 + 32 = 736.
    part->memory[i].resize(stride * (h + 2));
    for (int y = 1; y <= h; ++y) std::fill_n(&part->memory[i][stride * y + 32], w, i ? 128 : 235);
    part->plane[i] = &part->memory[i][stride + 32];
    part->stride[i] = int(stride);
  }
  return part;
}

// Looks at the lowest byte only, and leaves a little room for rounding.
bool isWhite(uint32_t pixel) { return (pixel & 255) > 250; }

TEST(AnySize, IsSeenInEveryTileAndZoomed) {
  using Fit = media::View::Fit;
  using Zoom = media::View::Zoom;
  const auto track = media::VideoTrack::create("anything");
  // Five areas, two fits and four zooms make 40 views. They are kept for all sizes, so each has to
  // cope with a picture unlike the one before. As every pixel has to be white, a border inside the
  // picture would fail too, even with Fit::contain.
  std::vector<std::unique_ptr<media::View>> views;
  for (const auto& [width, height] : {std::pair(2, 2), {64, 36}, {321, 181}, {1600, 900}, {45, 800}})
    for (const Fit fit : {Fit::cover, Fit::contain})
      for (const Zoom zoom : {Zoom{}, {1.3, 0, 1}, {4, .5, .5}, {4, 1, 1}})
        views.emplace_back(std::make_unique<media::View>(track, [] {}))
            ->setArea({.width = width, .height = height, .fit = fit, .mirrored = zoom.x == 1, .zoom = zoom});
  for (const auto& [width, height] : kSizes) {
    track->push(white(width, height));
    for (const auto& view : views) {
      const auto picture = view->picture();
      EXPECT_TRUE(std::ranges::all_of(std::span(picture->pixels.get(), picture->width * picture->height), isWhite))
          << width << "x" << height << " in " << picture->width << "x" << picture->height;
    }
  }
}

TEST(AnySize, IsRecorded) {
  using namespace zunaro::localrec;
  constexpr int kWidth = 1280, kHeight = 720;
  // One composer and one source serve all sizes, so a change of size is tested along with the size
  // itself.
  Composer composer(kWidth, kHeight);
  const auto source = std::make_shared<VideoSource>();
  for (const auto& [width, height] : kSizes) {
    source->push(white(width, height));
    for (const auto& [w, h] : {std::pair(1264, 704), {265, 149}}) {
      const auto& canvas = composer.compose({.tiles = {{.video = source, .w = w, .h = h}}});
      const std::span pixels(reinterpret_cast<const uint32_t*>(canvas.data()), kWidth * kHeight);
      // Any white pixel will do, because neither tile covers the whole canvas: the larger one has
      // 1264x704 of 1280x720.
      EXPECT_TRUE(std::ranges::any_of(pixels, isWhite)) << width << "x" << height << " in " << w << "x" << h;
    }
  }
}

}  // namespace
