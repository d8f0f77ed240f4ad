/*
 * Records real files through the message channel and reads them back, to see that scenes, errors
 * and the end of a recording reach the file and the caller as they should. A test calls prepare,
 * which gives the path, then start, and may change the scene until stop or abort. Tests also end
 * ffmpeg or the service in the middle, and check what is left on the disk.
 */
#include "host/local_recording.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "host/mp4_duration.h"
#include "host/recorded_file.h"
#include "support/await.h"
#include "toolkit/channel/module.h"

using namespace std::chrono_literals;

namespace {

using app::Value;
using app::ValueList;
using app::ValueMap;

struct LocalRecording : testing::Test {
  std::shared_ptr<app::Messenger> messenger = std::make_shared<app::Messenger>();
  std::optional<zunaro::LocalRecording> service{std::in_place, messenger};
  const std::string name = "QARN test " + std::to_string(getpid());
  std::string path;

  ~LocalRecording() override {
    // The service goes first, so that no recording is still being written in the folder that is
    // removed next. The error code keeps remove_all from throwing in a destructor.
    service.reset();
    std::error_code gone;
    if (!path.empty()) std::filesystem::remove_all(std::filesystem::path(path).parent_path(), gone);
  }

  app::MethodReply call(const std::string& method, ValueMap arguments = {}) {
    return await(messenger->call("zunaro/local_recording", method, std::move(arguments)));
  }
  std::string errorOf(const std::string& method, ValueMap arguments = {}) {
    const auto reply = call(method, std::move(arguments));
    return reply ? "" : reply.error().code + ": " + reply.error().message;
  }
  void start() {
    const auto reply = call("prepare", {{"fileName", "a meeting.mp4"}, {"appName", name}});
    // A failed ASSERT leaves only start(); the test that called it goes on.
    ASSERT_TRUE(reply && reply->as<std::string>());
    path = *reply->as<std::string>();
    ASSERT_EQ(errorOf("start"), "");
  }
  // The numbers are whole and fractional on purpose, as both kinds may come over the channel.
  // "name" is the id of a bitmap, which setBitmap has to deliver.
  static ValueMap tile(const std::string& source) {
    return {{"source", source}, {"x", 0}, {"y", 0.0}, {"w", 1280}, {"h", 720}, {"label", "name"}};
  }
};

media::FramePtr white() {
  auto frame = std::make_shared<media::FrameBuffer>(160, 90, 0);
  std::fill_n(frame->data(0), 160 * 90, 235);
  for (const int plane : {1, 2}) std::fill_n(frame->data(plane), 80 * 45, 128);
  return frame;
}

}  // namespace

TEST_F(LocalRecording, RecordsWhatTheSceneNames) {
  start();
  const auto began = std::chrono::steady_clock::now();
  const auto track = media::VideoTrack::create("somebody");
  EXPECT_EQ(
      errorOf("setBitmap", {{"id", "name"}, {"width", 40}, {"height", 20}, {"rgba", app::Bytes(40 * 20 * 4, 255)}}),
      "");
  const auto voice = media::AudioTrack::create("voice");
  const auto speak = [&](int pieces) {
    media::Piece loud;
    // A square wave of 48 samples, half of them above zero, so half of the time spoken can be
    // counted as loud.
    for (size_t i = 0; i < loud.size(); ++i) loud[i] = i % 48 < 24 ? 9000 : -9000;
    for (; pieces > 0; --pieces) voice->push(loud), std::this_thread::sleep_for(10ms);
  };
  // A tile or voice that has no track, or an entry that is no map, must not keep the others out of
  // the recording.
  call("updateScene",
       {{"tiles", ValueList{tile("nobody"), tile("somebody"), "nonsense"}}, {"audio", ValueList{"voice", "nobody"}}});
  track->push(white());
  // A busy machine takes its time to start ffmpeg, which gets what is there by then.
  EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(path) && !zunaro::localrec::isEmptyMp4(path); }));
  speak(60);
  call("updateScene", {});
  speak(10);  // was on its way
  letPass(300ms);

  const std::chrono::duration<double, std::milli> length = std::chrono::steady_clock::now() - began;
  const auto reply = call("stop");
  ASSERT_TRUE(reply) << reply.error().message;
  EXPECT_EQ(*reply->get<std::string>("path"), path);
  EXPECT_NEAR(*reply->get<int64_t>("durationMs"), length.count(), 200);
  const auto colours = recorded::middles(path);
  ASSERT_GT(colours.size(), 10u);
  EXPECT_TRUE(std::ranges::any_of(colours, [](const auto& colour) { return colour.g > 240; }));
  EXPECT_LT(colours.back().g, 30);
  const auto sound = recorded::sound(path);
  // 70 pieces of 10 ms, loud for half the time, make 350 ms at 48 samples each. Without the ten
  // pieces sent after the scene was emptied it would be 300, which is outside the tolerance.
  EXPECT_NEAR(std::ranges::count_if(sound, [](int s) { return s > 4000; }) / 48., 350, 35);
}

TEST_F(LocalRecording, RefusesWhatItCantDo) {
  EXPECT_EQ(errorOf("prepare"), "invalid_args: fileName is required");
  EXPECT_EQ(errorOf("start"), "state: prepare() first");
  EXPECT_EQ(errorOf("stop"), "ffmpeg: ffmpeg exited with -1");
  // 2 x 2 pixels need 16 bytes, and this is one short.
  EXPECT_EQ(errorOf("setBitmap", {{"id", "x"}, {"width", 2}, {"height", 2}, {"rgba", app::Bytes(15)}}),
            "invalid_args: id, width, height and rgba are required");
  EXPECT_EQ(errorOf("abort"), "");
  // Only the code is compared, whose 15 characters come before the colon and the message.
  EXPECT_EQ(errorOf("getStatus").substr(0, 15), app::kNotImplemented);
  const recorded::Ffmpeg hanging("sleep 10");
  EXPECT_EQ(await(zunaro::localrec::findEncoder(hanging.path, 100ms)), "");

  start();
  const auto again = call("prepare", {{"fileName", "another.mp4"}, {"appName", name}});
  // The recording that runs is not disturbed: path still names its file, and it is this one that
  // abort removes.
  EXPECT_EQ(errorOf("start"), "start_failed: already recording");
  EXPECT_EQ(errorOf("abort"), "");
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(LocalRecording, KeepsTheFileOfAnFfmpegThatFailsInTheEnd) {
  // Runs the real ffmpeg to its end and then reports 3. The file is complete by then, so stop has
  // to name it instead of failing.
  const recorded::Ffmpeg ffmpeg("ffmpeg \"$@\"; exit 3");
  // Needed only while start() runs; it is unset right after that, so that later recordings don't
  // use this script.
  setenv("QARN_FFMPEG", ffmpeg.path.c_str(), true);
  start();
  unsetenv("QARN_FFMPEG");
  letPass(1s);
  const auto reply = call("stop");
  ASSERT_TRUE(reply) << reply.error().message;
  EXPECT_EQ(*reply->get<std::string>("path"), path);
  EXPECT_FALSE(recorded::middles(path).empty());
}

TEST_F(LocalRecording, TellsTheApplicationWhenItEndsByItself) {
  ValueMap ended;
  const auto listening =
      messenger->handle(app::kRecordingEvents, [&](std::string, Value told) -> app::Task<app::MethodReply> {
        ended = *told.as<ValueMap>();
        co_return Value();
      });
  const recorded::Ffmpeg ffmpeg;
  setenv("QARN_FFMPEG", ffmpeg.path.c_str(), true);
  start();
  unsetenv("QARN_FFMPEG");
  letPass(300ms);
  // Tried again until it succeeds, as the process may not be there yet.
  ASSERT_TRUE(waitFor([&] { return ffmpeg.signal(SIGKILL); }));
  ASSERT_TRUE(waitFor([&] { return !ended.empty(); }));
  EXPECT_EQ(ended["path"], Value(""));  // there was no picture yet: nothing to keep
  EXPECT_FALSE(std::filesystem::exists(path));
  start();  // nothing is in the way of the next one
}

// Closing the window.
TEST_F(LocalRecording, FinishesTheFileWhenTheProgramEnds) {
  start();
  letPass(1s);
  service.reset();
  // A second has 15 pictures; three may be missing because ffmpeg needs time to start. The file
  // can be read although nobody called stop.
  EXPECT_GE(recorded::middles(path).size(), 12);
}
