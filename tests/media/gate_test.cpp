// Whoever turns the camera or the microphone off has to be able to rely on it, whatever else is
// going on.
#include "media/gate.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <random>

#include "media/capture/camera.h"
#include "media/capture/microphone.h"
#include "support/await.h"

using namespace std::chrono_literals;
using media::Device;

namespace {

const auto kIgnore = [](const media::DeviceError&) {};

Device camera(const std::string& id) {
  return {
      .kind = Device::Kind::camera, .id = id, .elements = "videotestsrc is-live=true pattern=ball"};
}
Device microphone(const std::string& id) {
  return {.kind = Device::Kind::microphone,
          .id = id,
          .elements = "audiotestsrc is-live=true wave=white-noise samplesperbuffer=480"};
}

// The one piece after turning off leads from the last sample to silence, and says nothing.
bool onlyFades(const media::Piece& piece) {
  return std::ranges::is_sorted(piece, std::greater{}, [](int sample) { return std::abs(sample); });
}

TEST(Gate, OffMeansOffThroughTenThousandOperations) {
  const auto processing = std::make_shared<media::Processing>();
  processing->enable(false);  // noise must not be suppressed here
  media::Camera eye(kIgnore);
  media::Microphone ear(processing, kIgnore);

  // On before it is turned on, off after it has been turned off: in between, either is right.
  std::atomic<bool> maySee = false, mayHear = false, fading = false;
  std::atomic<int> seen = 0, heard = 0, leaked = 0;
  const auto look = [&](const media::FramePtr&) { ++(maySee ? seen : leaked); };
  const auto blurred = eye.track()->processed("blurred");
  const auto raw = eye.track()->tap(look), effect = blurred->tap(look);
  const auto work = eye.track()->tap([&](const media::FramePtr& frame) { blurred->push(frame); });
  const auto listen = ear.track()->tap([&](const media::Piece& piece) {
    if (std::ranges::all_of(piece, [](int sample) { return sample == 0; })) return;
    if (mayHear)
      ++heard;
    else if (!fading.exchange(false) || !onlyFades(piece))
      ++leaked;
  });

  const auto go = [](app::Task<void> task) {
    app::spawn([](app::Task<void> kept) -> app::Task<void> {
      try {
        co_await kept;
      } catch (const media::DeviceError&) {
      }
    }(std::move(task)));
  };
  std::mt19937 random(1);
  const auto any = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
  for (int i = 0; i < 10'000; ++i) {
    switch (any(8)) {
      case 0:
        maySee = true;
        go(eye.turnOn(camera(any(2) ? "a" : "b"),
                      any(2) ? media::PictureFormat{} : media::PictureFormat{640, 480, 20}));
        break;
      case 1:
      case 2:
        eye.turnOff(), maySee = false;
        break;
      case 3:
        fading = false, mayHear = true, go(ear.turnOn());
        break;
      case 4:
        fading = fading || ear.isOn(), ear.turnOff(), mayHear = false;
        break;
      case 5:
        go(ear.use(microphone(any(2) ? "a" : "b")));
        break;
      case 6:
        if (!any(10)) ear.close(), mayHear = false;
        break;
      case 7:
        waitFor([] { return false; }, std::chrono::milliseconds(any(12)));
        break;
    }
    while (g_main_context_iteration(nullptr, FALSE)) {
    }
  }
  EXPECT_GT(seen, 100);
  EXPECT_GT(heard, 100);
  EXPECT_EQ(leaked, 0);
}

}  // namespace
