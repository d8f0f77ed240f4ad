/*
 * Checks how video tracks are found by id, tapped and gated, in part by racing threads. The
 * concurrent tests push pictures from a jthread while the test thread adds taps, drops them or
 * moves a gate, and atomics count what went wrong. Those threads are declared after what they use,
 * so they are joined before it is destroyed.
 */
#include "media/tracks.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "media/gate.h"

using namespace std::chrono_literals;
using media::TrackRegistry;
using media::VideoTrack;

namespace {

media::FramePtr picture(int64_t time = 0) { return std::make_shared<media::FrameBuffer>(16, 8, time); }

TEST(Tracks, AreFoundByIdWhileTheyLiveAndTheNewestWins) {
  auto old = VideoTrack::create("camera"), processed = VideoTrack::create("camera");
  EXPECT_EQ(TrackRegistry::video("camera"), processed);
  // Dropping the older track must not take away the entry of the newer one with the same id.
  old.reset();
  EXPECT_EQ(TrackRegistry::video("camera"), processed);
  processed.reset();
  EXPECT_EQ(TrackRegistry::video("camera"), nullptr);
}

TEST(Tracks, ATapThatIsGoneIsNotRunningAnyMore) {
  const auto track = VideoTrack::create("t");
  std::atomic<bool> stop = false;
  std::jthread maker([&] {
    for (; !stop; std::this_thread::sleep_for(5us)) track->push(picture());
  });
  for (int i = 0; i < 200; ++i) {
    std::atomic<int> running = 0;
    media::Tap tap = track->tap([&](const media::FramePtr&) {
      ++running;
      std::this_thread::sleep_for(10us);
      --running;
    });
    std::this_thread::sleep_for(50us);
    // Giving up the old tap has to wait for a callback in progress, since running belongs to this
    // round and is gone in the next.
    tap = {};
    ASSERT_EQ(running, 0);
  }
  stop = true;
}

TEST(Tracks, ANewTakerOfARemoteTrackSeesTheLastPictureAtOnce) {
  const auto remote = VideoTrack::create("remote");
  const auto last = picture();
  remote->push(last);
  media::FramePtr seen;
  const auto tap = remote->tap([&](const media::FramePtr& frame) { seen = frame; });
  EXPECT_EQ(seen, last);
}

// A slide that nobody changes is sent once.
TEST(Tracks, ATakerNeverMissesTheLatestPictureOfARemoteTrack) {
  const auto remote = VideoTrack::create("remote");
  std::atomic<int64_t> round = 0, pushed = 0;
  std::jthread maker([&](const std::stop_token& stop) {
    while (!stop.stop_requested())
      if (const int64_t now = round; now != pushed) {
        // Each round pushes just one picture, so one that slips past the new tap is not made good
        // by a later one. pushed follows only when push has returned.
        remote->push(picture(now));
        pushed = now;
      } else {
        std::this_thread::yield();
      }
  });
  int missed = 0;
  for (int64_t i = 1; i <= 20'000; ++i) {
    std::atomic<int64_t> seen = 0;
    round = i;
    const auto tap = remote->tap([&](const media::FramePtr& frame) { seen = frame->timeUs; });
    while (pushed != i) std::this_thread::yield();
    missed += seen != i;
  }
  EXPECT_EQ(missed, 0);
}

// Whoever turns the camera off must be able to rely on it, also when an effect is still at work on
// an earlier picture.
TEST(Tracks, NothingOfADevicePassesWhileItsGateIsClosed) {
  const auto gate = std::make_shared<media::Gate>();
  const auto camera = VideoTrack::create("camera", gate);
  const auto blurred = camera->processed("blurred");
  std::atomic<bool> on = false, stop = false;
  std::atomic<int> seen = 0, leaked = 0;
  const auto look = [&](const media::FramePtr&) {
    ++seen;
    // Looked at on entry and again after the sleep, to catch a gate that closes while a callback
    // is at work.
    if (!on) ++leaked;
    std::this_thread::sleep_for(5us);
    if (!on) ++leaked;
  };
  const auto raw = camera->tap(look), effect = blurred->tap(look);
  std::jthread device([&] {
    while (!stop) camera->push(picture());
  });
  std::jthread late([&] {
    while (!stop) blurred->push(picture());
  });
  for (int i = 0; i < 2000; ++i) {
    // on is set before the gate opens and cleared only after close has returned, so it spans the
    // whole time in which pictures may pass.
    on = true;
    gate->open();
    std::this_thread::sleep_for(20us);
    gate->close();
    on = false;
    if (i % 10 == 0) std::this_thread::sleep_for(50us);
  }
  stop = true;
  // Without this the test would also pass if no picture ever came through.
  EXPECT_GT(seen, 100);
  EXPECT_EQ(leaked, 0);
}

}  // namespace
