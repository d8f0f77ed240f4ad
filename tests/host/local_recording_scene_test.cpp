/*
 * Checks how a recording's picture is put together from tiles, labels and a clock, and how its
 * sound is put together from pieces that come late, in heaps or by a wrong clock. Picture tests
 * compose one scene and read single pixels on either side of an expected edge. Sound tests push
 * pieces of 480 samples with their time of arrival and then read a stretch of the timeline. Times
 * are counted in samples, 48000 to the second, so no test has to wait.
 */
#include "host/local_recording_scene.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace zunaro::localrec;

namespace {

constexpr int kWidth = 1280, kHeight = 720;
// The lowest byte is the first of the pixel in memory, as Drawn::at() puts them together: kBlue is
// ff, 80, 00, ff.
constexpr uint32_t kCanvas = 0xff121212, kTile = 0xff1f1f1f, kBlack = 0xff000000, kBlue = 0xff0080ff;

std::shared_ptr<VideoSource> white(int width, int height) {
  auto frame = std::make_shared<media::FrameBuffer>(width, height, 0);
  std::fill_n(frame->data(0), width * height, 235);
  for (const int plane : {1, 2}) {
    std::fill_n(frame->data(plane), (width + 1) / 2 * ((height + 1) / 2), 128);
  }
  auto source = std::make_shared<VideoSource>();
  source->push(frame);
  return source;
}

std::shared_ptr<Bitmap> bitmap(int width, int height, std::vector<uint8_t> pixel) {
  auto made = std::make_shared<Bitmap>(width, height);
  for (int i = 0; i < width * height; ++i) {
    made->pixels.insert(made->pixels.end(), pixel.begin(), pixel.end());
  }
  return made;
}

struct Drawn {
  // Has to stay above canvas, which is a reference to what this composer's compose() returns and
  // is bound while the members are initialised in this order.
  Composer composer{kWidth, kHeight};
  const std::vector<uint8_t>& canvas;

  explicit Drawn(const Scene& scene) : canvas(composer.compose(scene)) {}
  uint32_t at(int x, int y) const {
    const uint8_t* pixel = &canvas[(y * kWidth + x) * 4];
    return pixel[0] | pixel[1] << 8 | pixel[2] << 16 | uint32_t(pixel[3]) << 24;
  }
  bool isWhite(int x, int y) const { return (at(x, y) & 0xff) > 250; }
};

media::Piece piece(int16_t value) {
  media::Piece samples;
  samples.fill(value);
  return samples;
}

/// What a source has from `from` on.
std::vector<int32_t> heard(AudioSource& source, int64_t from, int size) {
  std::vector<int32_t> mix(size);
  source.mix(from, mix);
  return mix;
}

}  // namespace

TEST(RecordingScene, FitsPicturesIntoTheirTiles) {
  const auto video = white(640, 480);
  // 640 x 480 shrinks to 320 x 240 in a square of 320, which leaves (320 - 240) / 2 = 40 rows
  // above and below: the picture has rows 40 to 279. A shared screen has black there, but only
  // once a picture has come. The tile without width must do no harm.
  const Drawn drawn({.tiles = {{.video = video, .w = 320, .h = 320},
                               {.video = video, .x = 400, .w = 320, .h = 320, .share = true},
                               {.x = 800, .w = 320, .h = 320},
                               {.video = std::make_shared<VideoSource>(), .y = 400, .w = 100, .h = 100, .share = true},
                               {.w = 0, .h = 50}}});
  EXPECT_EQ(drawn.at(160, 39), kTile);  // 320 x 240 in the middle
  EXPECT_TRUE(drawn.isWhite(160, 40) && drawn.isWhite(160, 279) && drawn.isWhite(319, 160));
  EXPECT_EQ(drawn.at(160, 280), kTile);
  EXPECT_EQ(drawn.at(560, 39), kBlack);
  EXPECT_EQ(drawn.at(900, 100), kTile);
  EXPECT_EQ(drawn.at(50, 450), kTile);  // no picture has come yet
  EXPECT_EQ(drawn.at(350, 5), kCanvas);
}

TEST(RecordingScene, MarksSpeakersButNoSharedScreen) {
  // The frame is three pixels wide and lies inside the tile: 100 to 102 on the left, 297 to 299 on
  // the right. A tile at -1 shows only two of them, columns 0 and 1. The last two tiles reach over
  // the edge of the canvas or lie wholly outside it.
  const Drawn drawn({.tiles = {{.x = 100, .y = 100, .w = 200, .h = 100, .speaking = true},
                               {.x = 400, .y = 100, .w = 200, .h = 100, .share = true, .speaking = true},
                               {.x = -1, .y = -1, .w = 10, .h = 10, .speaking = true},
                               {.video = white(64, 64), .x = 1270, .y = -30, .w = 60, .h = 60},
                               {.video = white(64, 64), .x = -300, .y = 5, .w = 60, .h = 60}}});
  EXPECT_EQ(drawn.at(102, 150), kBlue);
  EXPECT_EQ(drawn.at(103, 150), kTile);
  EXPECT_EQ(drawn.at(297, 150), kBlue);
  EXPECT_EQ(drawn.at(200, 102), kBlue);
  EXPECT_EQ(drawn.at(200, 197), kBlue);
  EXPECT_EQ(drawn.at(400, 150), kTile);
  EXPECT_EQ(drawn.at(1, 5), kBlue);
  EXPECT_EQ(drawn.at(2, 5), kTile);
  EXPECT_TRUE(drawn.isWhite(1279, 29));
}

TEST(RecordingScene, PutsLabelsAndClockInTheirCorners) {
  const auto label = bitmap(100, 20, {200, 100, 0, 128}), clock = bitmap(80, 16, {1, 2, 3, 255});
  // A label keeps 10 pixels from the left and the bottom: 180 - 10 - 20 = 150 is its first row.
  // The clock keeps 12 from the top and the right: 1280 - 12 - 80 = 1188. The second label would
  // begin at row 850, below the canvas.
  const Drawn drawn(
      {.tiles = {{.w = 320, .h = 180, .label = label}, {.x = 1200, .y = 700, .w = 80, .h = 180, .label = label}},
       .clock = clock});
  EXPECT_EQ(drawn.at(10, 149), kTile);
  EXPECT_EQ(drawn.at(9, 150), kTile);
  // 200 over 31 by half: (200 * 128 + 31 * 127) / 255
  EXPECT_EQ(drawn.at(10, 150), 0xff000000u | 15 << 16 | 65 << 8 | 115);
  EXPECT_EQ(drawn.at(110, 169), kTile);
  EXPECT_EQ(drawn.at(1187, 12), kCanvas);
  EXPECT_EQ(drawn.at(1188, 12), 0xff030201u);
  EXPECT_EQ(drawn.at(1267, 27), 0xff030201u);
  EXPECT_EQ(drawn.at(1268, 12), kCanvas);
}

TEST(RecordingSound, PutsLatePiecesWhereTheyBelong) {
  AudioSource source;
  // A piece arrives when its last sample has been heard, so it begins 480 before that. The late
  // ones still follow without a gap, at 10480 and 10960.
  source.push(piece(1), 10480);         // heard from 10000 on
  source.push(piece(2), 10960 + 3000);  // the second is 60 ms late, and so the third
  source.push(piece(3), 11440 + 2900);
  const auto all = heard(source, 9000, 3000);
  EXPECT_EQ(all[999], 0);
  EXPECT_EQ(all[1000], 1);
  EXPECT_EQ(all[1480], 2);
  EXPECT_EQ(all[1960], 3);
  EXPECT_EQ(all[2440], 0);

  // Two seconds of which nothing comes, and then all of it, in two heaps; two seconds of silence.
  const int64_t start = 100000;
  for (int i = 1; i <= 20; ++i) source.push(piece(4), start + i * 480);
  EXPECT_TRUE(source.isLate(start + 21 * 480, start + 40 * 480));
  // Pieces 21 to 70 come together at 200 and the other 150 at 220. They have to fill the gap from
  // 20 on, giving 220 pieces in a row, then 200 of silence and the last 20: 240 with sound.
  for (int i = 21; i <= 220; ++i) source.push(piece(4), start + (i <= 70 ? 200 : 220) * 480);
  for (int i = 421; i <= 440; ++i) source.push(piece(4), start + i * 480);
  EXPECT_FALSE(source.isLate(start + 421 * 480, start + 440 * 480));
  const auto spoken = heard(source, start, 440 * 480);
  EXPECT_EQ(std::ranges::count(spoken, 4), 240 * 480);
  EXPECT_EQ(std::ranges::count(std::span(spoken).subspan(220 * 480, 200 * 480), 0), 200 * 480);
}

// Two hours with a microphone whose clock is wrong by one second in a quarter of an hour.
TEST(RecordingSound, FollowsADeviceWhoseClockIsWrong) {
  for (const double speed : {.999, 1.001}) {
    AudioSource source;
    int lost = 0;
    for (int64_t i = 1; i <= 720000; ++i) {
      // 480 samples of the device take 480 / speed of ours. Over two hours that adds up to about 7
      // seconds, far more than the jitter of at most 540 samples.
      const int64_t arrived = i * 480 / speed + i % 7 * 90;  // up to 11 ms late
      source.push(piece(1), arrived);
      if (i % 100 != 0) continue;
      // Reads one second for every 100 pieces, ending 10000 samples before the latest arrival, so
      // that jitter alone leaves no hole. Zeros are lost sound; the first ten seconds don't count,
      // while the source gets used to the device.
      const auto mix = heard(source, arrived - 10000 - 48000, 48000);
      if (i > 1000) lost += std::ranges::count(mix, 0);
    }
    EXPECT_LT(lost, 7200 * 48000 * .001) << speed;
    source.push(piece(2), 720001 * 480 / speed);
    const auto last = heard(source, 720001 * 480 / speed - 4800, 9600);
    const auto start = std::ranges::find(last, 2) - last.begin();
    EXPECT_NEAR(start, 4800 - 480, 1000) << speed;  // 20 ms
  }
}

TEST(RecordingSound, AddsEverybodyUpAndCutsOffWhatIsTooLoud) {
  Scene scene;
  for (const int16_t loud : {30000, 10000}) {
    scene.audio.push_back(std::make_shared<AudioSource>());
    scene.audio.back()->push(piece(loud), 480);
  }
  // Only the second source has a piece here, so its -7 comes through alone, while 30000 + 10000
  // before it is cut to 32767. Each sample is there twice, left and right: sample 480 is at 960
  // and 961.
  scene.audio.back()->push(piece(-7), 960);
  std::array<int32_t, 960> mix;
  std::array<int16_t, 1920> stereo;
  mixChunk(scene, 0, mix, stereo);
  EXPECT_EQ(stereo[0], 32767);
  EXPECT_EQ(stereo[959], 32767);
  EXPECT_EQ(stereo[960], -7);
  EXPECT_EQ(stereo[961], -7);
}

TEST(RecordingSound, KeepsTenSecondsWhileNobodyListens) {
  AudioSource source;
  // Of 15 seconds the last ten stay, pieces 501 to 1500. Piece 502 is heard from 501 * 480 on, and
  // what came before 490 * 480 is gone.
  for (int i = 1; i <= 1500; ++i) source.push(piece(i), i * 480);
  EXPECT_EQ(heard(source, 0, 480 * 490).back(), 0);
  EXPECT_EQ(heard(source, 480 * 501, 1).front(), 502);
}
