// bench-effects: what a background effect costs for each picture of a 1280 x 720 camera, from the
// camera's picture to the one that is sent; no more than 8 ms.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>

#include "host/background_effects.h"
#include "native/drawn_person.h"

using namespace bg_engine;
using Clock = std::chrono::steady_clock;

// Sends prepared camera pictures one at a time through the background processor and times each
// until it comes out of the `sent` track, once with blur and once with a preset picture. A tap
// counts what arrives, and the loop waits for that count before it pushes the next.
int main() {
  constexpr int kRuns = 300;
  std::vector<media::FramePtr> frames;
  for (unsigned i = 0; i < 30; ++i) {
    // 30 steps of .21 come to 6.3, about one full turn, so the movement repeats without a jump.
    frames.push_back(drawn::frame(drawn::draw({.x = 60 * std::sin(i * .21), .noise = 3, .seed = i})));
  }
  for (const auto kind : {EffectKind::blur, EffectKind::preset}) {
    std::string error;
    auto segmenter =
        SelfieSegmenter::create("app/assets/models/selfie_segmenter_landscape.tflite", error, 1, InputNorm::ZeroToOne);
    if (!segmenter) return std::fprintf(stderr, "%s\n", error.c_str()), 1;
    const auto camera = media::VideoTrack::create("camera"), sent = camera->processed("sent");
    zunaro::BackgroundEffectProcessor processor(camera, sent, std::move(segmenter), loadEffect({.kind = kind}));
    std::atomic<int> arrived = 0;
    const auto tap = sent->tap([&](const media::FramePtr&) { ++arrived, arrived.notify_one(); });
    std::vector<double> times;
    for (int run = 0; run < kRuns; ++run) {
      const auto start = Clock::now();
      camera->push(frames[run % frames.size()]);
      // Sleeps while the count still equals `run`, the number of pictures that came out before
      // this one.
      arrived.wait(run);
      times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    std::ranges::sort(times);
    // Of 300 sorted times, these are numbers 150 and 285.
    std::printf("%s: %.1f ms a picture (median of %d, 95 %% below %.1f)\n",
                kind == EffectKind::blur ? "blur" : "picture", times[kRuns / 2], kRuns, times[kRuns * 95 / 100]);
  }
}
