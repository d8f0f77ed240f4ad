// bench-recorder: what a local recording costs: one picture of nine people, 10 ms of sound of
// fifty, and ffmpeg during ten seconds of it.
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "host/local_recorder_core.h"
#include "native/drawn_person.h"

using namespace zunaro::localrec;
using namespace std::chrono_literals;

namespace {

template <class Work>
double milliseconds(int runs, Work work) {
  std::vector<double> times;
  for (int run = 0; run < runs; ++run) {
    const auto start = Clock::now();
    work(run);
    times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
  }
  std::ranges::sort(times);
  return times[runs / 2];
}

double seconds(int who) {
  rusage usage{};
  getrusage(who, &usage);
  return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec + (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<media::FramePtr> frames;
  for (int i = 0; i < 30; ++i) {
    frames.push_back(drawn::frame(drawn::draw({.x = 60 * std::sin(i * .21), .noise = 3, .seed = unsigned(i)})));
  }
  auto scene = std::make_shared<Scene>();
  std::vector<std::shared_ptr<VideoSource>> people;
  for (int i = 0; i < 9; ++i) {
    people.push_back(std::make_shared<VideoSource>());
    people.back()->push(frames[i * 3]);
    scene->tiles.push_back(
        {.video = people.back(), .x = 15 + i % 3 * 419, .y = 8 + i / 3 * 237, .w = 411, .h = 231, .speaking = i == 4});
  }
  Composer composer(1280, 720);
  std::printf("nine tiles: %.1f ms a picture\n", milliseconds(100, [&](int) { composer.compose(*scene); }));
  if (count > 1) drawn::savePng(arguments[1], composer.compose(*scene), 1280, 720);

  for (int i = 0; i < 50; ++i) scene->audio.push_back(std::make_shared<AudioSource>());
  std::vector<int32_t> mix(480);
  std::vector<int16_t> stereo(960);
  media::Piece piece;
  piece.fill(100);
  for (int ahead = 0; ahead < 10; ++ahead) {
    for (const auto& source : scene->audio) source->push(piece, (ahead + 1) * 480);
  }
  std::printf("fifty voices: %.3f ms for 10 ms of sound\n", milliseconds(1000, [&](int run) {
                for (const auto& source : scene->audio) source->push(piece, (run + 11) * 480);
                mixChunk(*scene, run * 480, mix, stereo);
              }));

  const auto path = std::filesystem::temp_directory_path() / "qarn-bench-recorder.mp4";
  std::string error;
  const double own = seconds(RUSAGE_SELF);
  {
    Recorder recorder([](const std::string&) {});
    if (!recorder.start({.ffmpegPath = findFfmpeg(), .outputPath = path}, [] { std::abort(); }, error)) {
      return std::fprintf(stderr, "%s\n", error.c_str()), 1;
    }
    recorder.setScene(scene);
    const auto start = Clock::now();
    for (int i = 0; i < 300; ++i) {
      for (int p = 0; p < 9; ++p) people[p]->push(frames[(i + p * 3) % frames.size()]);
      std::this_thread::sleep_until(start + i * 33333us);
    }
    recorder.stop();
  }
  std::printf("recording: %.2f of a core for us, %.2f for ffmpeg; %.1f MB a minute\n",
              (seconds(RUSAGE_SELF) - own) / 10, seconds(RUSAGE_CHILDREN) / 10,
              std::filesystem::file_size(path) * 6 / 1e6);
  std::filesystem::remove(path);
}
