#include "media/room.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <thread>

#include "server.h"
#include "support/await.h"

using namespace std::chrono_literals;
using media::Source;

namespace {

/// Somebody in a room with a moving picture and a tone.
struct Client {
  std::string log;
  std::shared_ptr<media::VideoTrack> camera = media::VideoTrack::create("camera");
  std::shared_ptr<media::AudioTrack> microphone = media::AudioTrack::create("microphone");
  std::atomic<int> volume = 8000;
  std::shared_ptr<media::Room> room = media::Room::create({
      .changed = [this] { log += "c"; },
      .reconnecting = [this] { log += " reconnecting "; },
      .reconnected = [this] { log += " reconnected "; },
      .ended = [this](media::Room::End end) { log += " ended " + std::to_string(int(end)); },
      .data = [this](const media::DataPacket& packet) { log += " data " + packet.data; },
      .mutedByServer = [this](Source source) { log += " muted " + std::to_string(int(source)); },
  });
  std::jthread pictures{[this](std::stop_token stop) {
    for (int n = 0; !stop.stop_requested(); ++n, std::this_thread::sleep_for(33ms)) {
      const auto frame = std::make_shared<media::FrameBuffer>(1280, 720, g_get_monotonic_time());
      for (int i = 0; i < 3; ++i)
        for (int k = 0; k < frame->stride[i] * (i ? 360 : 720); ++k) frame->data(i)[k] = k + n;
      camera->push(frame);
    }
  }};
  std::jthread sound{[this](std::stop_token stop) {
    auto next = std::chrono::steady_clock::now();
    for (int n = 0; !stop.stop_requested(); std::this_thread::sleep_until(next += 10ms)) {
      media::Piece piece;
      for (auto& sample : piece) sample = int16_t(volume * std::sin(2 * M_PI * 440 * n++ / 48000));
      microphone->push(piece);
    }
  }};

  const media::Publication* other(Source source) const {
    for (const auto& who : room->participants())
      if (!who->is_local)
        if (const auto* found = who->find(source)) return found;
    return nullptr;
  }
};

TEST(Room, TwoHearAndSeeEachOther) {
  if (!MediaServer::isThere()) GTEST_SKIP() << "MEDIA_SERVER names no media server";
  const MediaServer server;
  Client anna, ben;
  const auto start = std::chrono::steady_clock::now();
  const auto stamp = [&](const char* what) {
    std::printf("%4ld ms %s\n", long((std::chrono::steady_clock::now() - start) / 1ms), what);
  };
  await(anna.room->connect(server.url(), server.token("r", "anna")));
  stamp("anna connected");
  await(ben.room->connect(server.url(), server.token("r", "ben")));
  stamp("ben connected");
  await(anna.room->publish(Source::camera, anna.camera, {}));
  stamp("published");
  await(anna.room->publish(Source::microphone, anna.microphone));
  stamp("published");
  ASSERT_TRUE(waitFor([&] { return ben.other(Source::camera) && ben.other(Source::microphone); }));
  stamp("seen");
  ben.room->want(ben.other(Source::camera)->sid, true);
  ben.room->want(ben.other(Source::microphone)->sid, true);
  ASSERT_TRUE(waitFor(
      [&] { return ben.other(Source::camera)->video && ben.other(Source::microphone)->audio; }));
  stamp("subscribed");
  std::atomic<int> pictures = 0, loud = 0, width = 0;
  const auto see = ben.other(Source::camera)->video->tap([&](const media::FramePtr& frame) {
    width = frame->width;
    ++pictures;
  });
  const auto hear = ben.other(Source::microphone)->audio->tap([&](const media::Piece& piece) {
    loud = *std::ranges::max_element(piece);
  });
  ASSERT_TRUE(waitFor([&] { return pictures > 0; }));
  stamp("first picture");
  ASSERT_TRUE(waitFor([&] { return loud > 4000; }));
  stamp("first sound");
  waitFor([&] { return width == 1280; });
  stamp("full size");
  server.call("/admin/mute?room=r&identity=anna&muted=1&track=" +
                  anna.room->participants()[0]->find(Source::microphone)->sid,
              "POST");
  waitFor([&] { return anna.log.contains("muted"); });
  stamp(anna.log.c_str());
  const auto stats = await(anna.room->sendStats(Source::camera));
  for (auto& l : stats.layers)
    std::printf("%s %dx%d %f %s\n", l.rid.c_str(), l.width, l.height, l.fps, l.limited_by.c_str());
  std::printf("%s %ld\n", stats.codec.c_str(), stats.bytes);
  server.call("/admin/remove?room=r&identity=anna", "POST");
  waitFor([&] { return anna.log.contains("ended"); });
  stamp(anna.log.c_str());
  await(ben.room->disconnect());
  stamp("left");
}

}  // namespace
