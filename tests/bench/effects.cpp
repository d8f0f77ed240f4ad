// bench-effects: what a background effect costs for each picture of a 1280 x 720 camera, from the
// camera's picture to the one that is sent. On one thread.
#include <libyuv.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "background_engine/frame_compositor.h"
#include "native/drawn_person.h"

using namespace bg_engine;
using Clock = std::chrono::steady_clock;

int main() {
  constexpr int kWidth = drawn::kWidth, kHeight = drawn::kHeight, kRuns = 200;
  constexpr int kPixels = kWidth * kHeight;
  const auto argb = drawn::draw({.noise = 4}).pixels;
  std::vector<uint8_t> camera(kPixels * 3 / 2), sent(camera.size()), frame(kPixels * 4);
  const auto u = [](auto& planes) { return planes.data() + kPixels; };
  const auto v = [](auto& planes) { return planes.data() + kPixels * 5 / 4; };
  libyuv::ARGBToI420(argb.data(), kWidth * 4, camera.data(), kWidth, u(camera), kWidth / 2,
                     v(camera), kWidth / 2, kWidth, kHeight);

  std::string error;
  auto segmenter = SelfieSegmenter::Create("app/assets/models/selfie_segmenter_landscape.tflite",
                                           error, 1, InputNorm::ZeroToOne);
  if (!segmenter) return std::fprintf(stderr, "%s\n", error.c_str()), 1;
  FrameCompositor compositor(std::move(segmenter), [](const std::string&) {});
  for (const auto kind : {EffectKind::blur, EffectKind::preset}) {
    compositor.SetEffect({.kind = kind});
    std::vector<double> times;
    for (int run = 0; run < kRuns; ++run) {
      const auto start = Clock::now();
      libyuv::I420ToARGB(camera.data(), kWidth, u(camera), kWidth / 2, v(camera), kWidth / 2,
                         frame.data(), kWidth * 4, kWidth, kHeight);
      compositor.Process(frame.data(), kWidth, kHeight);
      libyuv::ARGBToI420(frame.data(), kWidth * 4, sent.data(), kWidth, u(sent), kWidth / 2,
                         v(sent), kWidth / 2, kWidth, kHeight);
      times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    std::ranges::sort(times);
    std::printf("%s: %.1f ms a picture (median of %d, 95 %% below %.1f)\n",
                kind == EffectKind::blur ? "blur" : "picture", times[kRuns / 2], kRuns,
                times[kRuns * 95 / 100]);
  }
}
