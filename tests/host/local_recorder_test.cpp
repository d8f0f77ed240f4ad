#include "host/local_recorder_core.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <future>

#include "host/mp4_duration.h"
#include "host/recorded_file.h"
#include "support/await.h"

using namespace std::chrono_literals;
using namespace zunaro::localrec;

namespace {

media::FramePtr plain(uint8_t y) {
  auto frame = std::make_shared<media::FrameBuffer>(320, 180, 0);
  std::fill_n(frame->data(0), 320 * 180, y);
  for (const int plane : {1, 2}) std::fill_n(frame->data(plane), 160 * 90, 128);
  return frame;
}

/// Flashes and beeps for the first 100 ms of every second, 30 pictures and 100 pieces a second.
class Signal {
 public:
  explicit Signal(Recorder& recorder) : recorder_(recorder) {
    auto scene = std::make_shared<Scene>();
    scene->tiles.push_back({.video = video_, .w = 1280, .h = 720});
    scene->audio.push_back(audio_);
    recorder.setScene(scene);
    thread_ = std::jthread([this](std::stop_token stop) { run(stop); });
  }
  /// No sound comes any more; then all of it at once, as on a machine that is too busy.
  void holdSound(bool on) { held_ = on; }
  /// When the first flash and beep came; not quite at once on a busy machine.
  Clock::time_point begun() const { return begun_; }

 private:
  void run(std::stop_token stop) {
    const auto dark = plain(16), bright = plain(235);
    const auto start = Clock::now();
    begun_ = start;
    std::vector<media::Piece> late;
    for (int piece = 0; !stop.stop_requested(); ++piece) {
      const bool on = piece % 100 < 10;
      std::this_thread::sleep_until(start + piece * 10ms);
      if (piece % 3 == 0) video_->push(on ? bright : dark);
      media::Piece samples{};
      for (size_t i = 0; on && i < samples.size(); ++i) samples[i] = 12000 * std::sin(i * .13);
      std::this_thread::sleep_until(start + (piece + 1) * 10ms);  // it's there once it was heard
      late.push_back(samples);
      if (held_) continue;
      for (const auto& heard : late) recorder_.push(*audio_, heard);
      late.clear();
    }
  }

  Recorder& recorder_;
  std::shared_ptr<VideoSource> video_ = std::make_shared<VideoSource>();
  std::shared_ptr<AudioSource> audio_ = std::make_shared<AudioSource>();
  std::atomic<bool> held_ = false;
  std::atomic<Clock::time_point> begun_;
  std::jthread thread_;
};

/// When something begins that wasn't there for a while, in seconds.
template <class Values, class Loud>
std::vector<double> starts(const Values& values, double rate, Loud loud) {
  std::vector<double> found;
  double last = -1;
  for (size_t i = 0; i < values.size(); ++i) {
    if (!loud(values[i])) continue;
    if (i / rate - last > .3) found.push_back(i / rate);
    last = i / rate;
  }
  return found;
}

/// In milliseconds, as the film's header has it.
int headerDuration(const std::string& path) {
  std::vector<uint8_t> start(4096);
  std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(start.data()), start.size());
  const auto patch = prepareMp4Header(start);
  if (!patch || patch->size() != 5 || patch->front().timescale != 1000) return -1;
  const uint8_t* at = &start[patch->front().offset];
  return at[0] << 24 | at[1] << 16 | at[2] << 8 | at[3];
}

double secondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

struct LocalRecorder : testing::Test {
  const TempFolder folder;
  const std::string path = folder / "a.mp4";
  std::string error;
  Recorder recorder{[](const std::string&) {}};

  /// A slow machine takes its time to start ffmpeg.
  bool hasPictures() const { return std::filesystem::exists(path) && !isEmptyMp4(path); }
  Settings settings() const { return {.ffmpegPath = findFfmpeg(), .outputPath = path}; }
};

}  // namespace

// Eight seconds in which the user pauses, ffmpeg stands still for a while, and then the sound comes
// late.
TEST_F(LocalRecorder, KeepsPictureAndSoundTogether) {
  const recorded::Ffmpeg ffmpeg;
  ASSERT_TRUE(recorder.start({.ffmpegPath = ffmpeg.path, .outputPath = path}, [] { ADD_FAILURE(); }, error)) << error;
  double begun, paused, length;  // as long as it really took
  {
    const auto start = Clock::now();
    Signal signal(recorder);
    letPass(1500ms);
    recorder.pause();
    const auto pause = Clock::now();
    letPass(700ms);  // the beep at 2 s goes by unheard
    recorder.resume();
    paused = secondsSince(pause);
    letPass(1500ms);
    ASSERT_TRUE(ffmpeg.signal(SIGSTOP));
    letPass(1500ms);
    ffmpeg.signal(SIGCONT);
    signal.holdSound(true);
    letPass(1500ms);
    signal.holdSound(false);
    letPass(2s);
    length = secondsSince(start) - paused;
    begun = std::chrono::duration<double>(signal.begun() - start).count();
    EXPECT_EQ(recorder.stop(), 0);
  }
  EXPECT_NEAR(recorder.duration().count() / 1000., length, .1);
  EXPECT_NEAR(headerDuration(path) / 1000., length, .1);

  using recorded::probe;
  EXPECT_EQ(probe(path, "v:0", "stream=codec_name"), "h264");
  EXPECT_EQ(probe(path, "v:0", "stream=width"), "1280");
  EXPECT_EQ(probe(path, "v:0", "stream=pix_fmt"), "yuv420p");
  EXPECT_EQ(probe(path, "v:0", "stream=color_space"), "bt709");
  EXPECT_EQ(probe(path, "v:0", "stream=r_frame_rate"), "15/1");
  EXPECT_EQ(probe(path, "a:0", "stream=codec_name"), "aac");
  EXPECT_EQ(probe(path, "a:0", "stream=channels"), "2");
  for (const char* stream : {"v:0", "a:0"}) {
    EXPECT_NEAR(std::stod(probe(path, stream, "stream=start_time")), 0, .001) << stream;
    EXPECT_NEAR(std::stod(probe(path, stream, "stream=duration")), length, .1) << stream;
  }

  const auto flashes = starts(recorded::middles(path), 15, [](auto c) { return c.g > 128; });
  const auto beeps = starts(recorded::sound(path), 48000, [](int16_t s) { return s > 4000; });
  ASSERT_EQ(beeps.size(), 8u);
  for (size_t i = 0; i < beeps.size(); ++i) {
    EXPECT_NEAR(beeps[i], begun + (i < 2 ? i : i + 1 - paused), .05);
  }
  // While ffmpeg starts, stands still or is slow, the picture does too. What is seen is heard at the same time, but the
  // first picture stands from the beginning.
  EXPECT_FALSE(flashes.empty());
  for (const double flash : flashes)
    EXPECT_TRUE(
        std::ranges::any_of(beeps, [&](double beep) { return flash > beep - .06 - begun && flash < beep + .1; }))
        << "a flash at " << flash;
}

// On a busy machine ffmpeg gets a small part of the time that it would need.
TEST_F(LocalRecorder, ShowsFewerPicturesToASlowFfmpegButNeverAnOldOne) {
  const recorded::Ffmpeg ffmpeg;
  ASSERT_TRUE(recorder.start({.ffmpegPath = ffmpeg.path, .outputPath = path}, [] { ADD_FAILURE(); }, error)) << error;
  const auto video = std::make_shared<VideoSource>();
  auto scene = std::make_shared<Scene>();
  scene->tiles.push_back({.video = video, .w = 1280, .h = 720});
  recorder.setScene(scene);
  const auto start = Clock::now();
  while (Clock::now() - start < 8s) {
    const auto since = std::chrono::duration<double>(Clock::now() - start);
    video->push(plain(16 + std::lround(since.count() * 21.9)));  // brighter from second to second
    // As much of the processors each time, whoever else wants them.
    const auto now = Clock::now();
    const auto had = ffmpeg.worked();
    ffmpeg.signal(SIGCONT);
    do std::this_thread::sleep_for(5ms);
    while (ffmpeg.worked() - had < 20ms && Clock::now() - now < 90ms);
    ffmpeg.signal(SIGSTOP);
    std::this_thread::sleep_until(now + 100ms);
  }
  ffmpeg.signal(SIGCONT);
  EXPECT_EQ(recorder.stop(), 0);

  const auto pictures = recorded::middles(path);
  ASSERT_FALSE(pictures.empty());
  ASSERT_GT(pictures.size() / 15., recorder.duration().count() / 1000. - .1);  // the last one may last longer
  const double first = pictures.front().g / 25.5;
  EXPECT_LT(first, 3);
  for (size_t i = 0; i < pictures.size(); ++i) {
    const double shown = pictures[i].g / 25.5, due = i / 15.;
    EXPECT_GT(shown, due - 3);  // one second, and two for a machine that is busy with more than this
    EXPECT_LT(shown, std::max(due + .2, first + .01));  // the first one is there from the beginning
  }
}

TEST_F(LocalRecorder, StopsAtOnceAndBeginsAnew) {
  ASSERT_TRUE(recorder.start(settings(), [] { ADD_FAILURE(); }, error)) << error;
  EXPECT_FALSE(recorder.start(settings(), nullptr, error));
  EXPECT_EQ(error, "already recording");
  std::optional<Signal> signal(recorder);
  letPass(300ms);
  const auto asked = Clock::now();
  EXPECT_EQ(recorder.stop(), 0);
  EXPECT_LT(Clock::now() - asked, 5s);
  EXPECT_NEAR(recorded::middles(path).size(), recorder.duration().count() * .015, 2);

  // The next file has nobody of the last meeting, though they still send.
  ASSERT_TRUE(recorder.start(settings(), [] { ADD_FAILURE(); }, error)) << error;
  letPass(700ms);
  EXPECT_EQ(recorder.stop(), 0);
  for (const auto colour : recorded::middles(path)) EXPECT_NEAR(colour.g, 0x12, 2);
  for (const int16_t sample : recorded::sound(path)) ASSERT_NEAR(sample, 0, 50);
  EXPECT_EQ(recorder.stop(), -1);
}

TEST_F(LocalRecorder, AbortsWithoutATrace) {
  const recorded::Ffmpeg ffmpeg;
  ASSERT_TRUE(recorder.start({.ffmpegPath = ffmpeg.path, .outputPath = path}, [] { ADD_FAILURE(); }, error)) << error;
  letPass(500ms);
  EXPECT_TRUE(waitFor([&] { return ffmpeg.signal(SIGSTOP); }));  // not even if it hangs
  const auto asked = Clock::now();
  recorder.abort();
  EXPECT_LT(Clock::now() - asked, 2s);
  EXPECT_FALSE(ffmpeg.signal(0));
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(LocalRecorder, DoesNotWaitForEverAndKeepsWhatThereIs) {
  const recorded::Ffmpeg ffmpeg;
  ASSERT_TRUE(recorder.start({.ffmpegPath = ffmpeg.path, .outputPath = path}, nullptr, error)) << error;
  ASSERT_TRUE(waitFor([&] { return !recorded::middles(path).empty(); }));  // a busy ffmpeg writes a piece in parts
  EXPECT_TRUE(ffmpeg.signal(SIGSTOP));
  const auto asked = Clock::now();
  const auto patient = std::async(std::launch::async, [&] { recorder.stop(); });
  letPass(200ms);
  recorder.stop(1s);  // the program ends meanwhile
  patient.wait();
  EXPECT_LT(Clock::now() - asked, 5s);
  EXPECT_FALSE(recorded::middles(path).empty());
}

// The disk is full, or somebody ends ffmpeg: that is told at once, and the file plays up to then.
// Both happen soon after the start, when ffmpeg likes to hold everything back.
TEST_F(LocalRecorder, TellsWhenFfmpegEndsEarly) {
  for (const bool full : {true, false}) {
    std::filesystem::remove(path);
    std::promise<void> ended;
    const recorded::Ffmpeg ffmpeg(full ? "trap '' XFSZ; ulimit -f 20" : "");
    ASSERT_TRUE(recorder.start(
        {.ffmpegPath = ffmpeg.path, .outputPath = path}, [&] { ended.set_value(); }, error))
        << error;
    const Signal signal(recorder);
    auto over = ended.get_future();
    if (!full) {
      ASSERT_TRUE(waitFor([&] { return hasPictures(); }));
      letPass(2s);
      EXPECT_EQ(over.wait_for(0s), std::future_status::timeout);
      ffmpeg.signal(SIGKILL);
    }
    EXPECT_EQ(over.wait_for(full ? 60s : 5s), std::future_status::ready) << full;
    EXPECT_NE(recorder.stop(), 0);
    const double length = recorder.duration().count() / 1000.;
    ASSERT_TRUE(hasPictures()) << full;
    EXPECT_GT(recorded::middles(path).size() / 15., length - 2) << full << ", " << std::filesystem::file_size(path);
    EXPECT_EQ(headerDuration(path), std::lround(length * 1000)) << full;
  }
}
