/*
 * Checks how a person is found in drawn pictures and how the room behind them is replaced. Finder
 * passes pictures through one segmenter and compares the mask with the outline that was drawn;
 * Compositor puts a segmenter and an effect together and looks at single pixels afterwards. The
 * smaller rules, such as reading the model's output, following a mask over time and choosing the
 * blur, are checked with plain numbers. The tests that find a person need the model file.
 */
#include "background_engine/frame_compositor.h"

#include <gtest/gtest.h>

#include <cmath>

#include "native/drawn_person.h"
#include "support/temp_folder.h"

using namespace bg_engine;

namespace {

// A relative path: the tests have to run in the folder that holds app/.
constexpr const char* kModel = "app/assets/models/selfie_segmenter_landscape.tflite";
constexpr int kPixels = drawn::kWidth * drawn::kHeight;

std::unique_ptr<SelfieSegmenter> segmenter() {
  std::string error;
  auto made = SelfieSegmenter::create(kModel, error, 1, InputNorm::ZeroToOne);
  // Not an ASSERT, which cannot be used in a function that returns a value; the caller gets the
  // empty pointer.
  EXPECT_TRUE(made) << error;
  return made;
}

// One segmenter and one mask for a whole run of pictures, so that a test can see what earlier
// pictures do to later ones.
struct Finder {
  // The colons are needed, because the member hides the function of the same name.
  std::unique_ptr<SelfieSegmenter> segmenter = ::segmenter();
  std::vector<uint8_t> mask = std::vector<uint8_t>(kPixels);

  void look(const drawn::Picture& picture) {
    ASSERT_TRUE(segmenter->segment(picture.pixels.data(), drawn::kWidth, drawn::kHeight, mask.data()));
  }
  // The share of the room that the mask lets through.
  double shown(const drawn::Picture& picture) const {
    double shown = 0, room = 0;
    for (int i = 0; i < kPixels; ++i) {
      // Only pixels with no trace of the person count as room, so the soft edge is left out. A
      // mask value of 51 counts as .2 of a pixel.
      if (picture.outline[i] == 0) ++room, shown += mask[i] / 255.;
    }
    return shown / room;
  }
};

struct Compositor {
  // Starts without an effect, and any line the compositor reports fails the test.
  FrameCompositor compositor{segmenter(), loadEffect({}), [](const std::string& line) { ADD_FAILURE() << line; }};

  // Takes the picture by value, so the caller keeps the raw one to compare with. The flag says
  // whether the compositor should report a change.
  drawn::Picture process(drawn::Picture picture, bool changes = true) {
    EXPECT_EQ(compositor.process(picture.pixels.data(), drawn::kWidth, drawn::kHeight), changes);
    return picture;
  }
};

std::vector<uint8_t> pixel(const drawn::Picture& picture, int x, int y) {
  const auto at = picture.pixels.begin() + (y * drawn::kWidth + x) * 4;
  return {at, at + 4};
}

}  // namespace

TEST(PersonFinder, FindsAPersonWhoMovesInAnyLight) {
  const struct {
    const char* name;
    double light, noise, overlap, shown;
  } cases[] = {{"by day", 1, 4, .97, .001}, {"in a dark room", .25, 4, .96, .003}};
  for (const auto& each : cases) {
    // A new one for each light, so that the dark room does not profit from what was seen by day.
    Finder finder;
    for (unsigned i = 0; i < 12; ++i) {
      // The first step moves the person by some 23 pixels; each picture also has its own noise.
      const auto picture = drawn::draw({.x = 60 * std::sin(i * .4),
                                        .tilt = .15 * std::sin(i * .5),
                                        .light = each.light,
                                        .noise = each.noise,
                                        .seed = i});
      finder.look(picture);
      EXPECT_GT(drawn::overlap(finder.mask, picture.outline), each.overlap) << each.name << i;
      EXPECT_LT(finder.shown(picture), each.shown) << each.name << i;
    }
  }
}

TEST(PersonFinder, ShowsARaisedHandAtOnceAndAnEmptyRoomNever) {
  Finder finder;
  for (int i = 0; i < 3; ++i) finder.look(drawn::draw());
  const auto raised = drawn::draw({.hand = true});
  // Two looks must be enough for the hand, after three without it.
  finder.look(raised);
  finder.look(raised);
  EXPECT_GT(drawn::overlap(finder.mask, raised.outline), .95);

  const auto empty = drawn::draw({.person = false});
  for (int i = 0; i < 3; ++i) finder.look(empty);
  // Less than about 92 whole pixels of the 921600 in the picture.
  EXPECT_LT(finder.shown(empty), .0001);
}

TEST(PersonFinder, DoesNotFlickerWhileNothingMoves) {
  Finder finder;
  std::vector<uint8_t> before;
  for (unsigned i = 0; i < 8; ++i) {
    finder.look(drawn::draw({.noise = 4, .seed = i}));
    double changed = 0;
    // Adds up the change in whole pixels: two that change by half count as one. The first round
    // has no mask to compare with and is left out.
    for (int p = 0; i > 0 && p < kPixels; ++p) changed += std::abs(finder.mask[p] - before[p]) / 255.;
    EXPECT_LT(changed, 800);  // of some 3000 along the outline
    before = finder.mask;
  }
}

TEST(PersonFinder, SaysWhyAModelIsOfNoUse) {
  std::string error;
  EXPECT_FALSE(SelfieSegmenter::create("/nowhere.tflite", error, 1, InputNorm::ZeroToOne));
  EXPECT_EQ(error, "failed to load model: /nowhere.tflite");
}

TEST(PersonFinder, ReadsEveryKindOfModelOutput) {
  const auto last = OutputLayout::of({1, 144, 256, 2}, 256, 144);
  const auto planes = OutputLayout::of({1, 2, 144, 256}, 256, 144);
  EXPECT_FALSE(last.channelsFirst);
  EXPECT_TRUE(planes.channelsFirst);
  EXPECT_EQ(planes.width, 256);

  OutputLayout pair{.width = 2, .height = 1, .channels = 2};
  // The pairs in the first array each add up to 1, as probabilities do; those in the second do
  // not.
  const float probabilities[] = {.9f, .1f, .2f, .8f}, scores[] = {0, 0, 1.2f, 2.5f};
  EXPECT_FALSE(pair.holdsScores(probabilities));
  EXPECT_FLOAT_EQ(pair.personProbability(probabilities, 1), .8f);
  EXPECT_TRUE(pair.holdsScores(scores));
  pair.scores = true;
  // Two scores, 1.2 and 2.5, become a probability by their difference of 1.3: about .79.
  EXPECT_NEAR(pair.personProbability(scores, 1), 1 / (1 + std::exp(-1.3)), 1e-6);
  pair.scores = false;
  pair.channelsFirst = true;
  // The same numbers read as two planes: pixel 1 has .1 in the first plane, and 1 - .1 is .9. The
  // .8 in the second plane is not the answer.
  EXPECT_FLOAT_EQ(pair.personProbability(probabilities, 1), .9f);
}

TEST(PersonFinder, FollowsLargeChangesAndIgnoresNoise) {
  EXPECT_EQ(personLevel(.15f), 0);
  EXPECT_EQ(personLevel(.30f), 128);
  EXPECT_EQ(personLevel(.45f), 255);
  const struct {
    int before, now, shown;
  } cases[] = {{200, 190, 200}, {200, 40, 56}, {200, 250, 246}, {0, 255, 234}};
  for (const auto& each : cases) EXPECT_EQ(followLevel(each.before, each.now), each.shown);
}

TEST(FrameCompositor, ChangesTheRoomAndNotThePerson) {
  Compositor it;
  const auto raw = drawn::draw();
  EXPECT_EQ(it.process(raw, false).pixels, raw.pixels);  // no effect yet

  it.compositor.setEffect(loadEffect({.kind = EffectKind::blur}));
  const auto blurred = it.process(raw);
  EXPECT_EQ(pixel(blurred, 640, 360), pixel(raw, 640, 360));
  // the frame of the picture on the wall has melted into it
  EXPECT_GT(std::abs(pixel(blurred, 966, 200)[0] - pixel(raw, 966, 200)[0]), 20);

  it.compositor.setEffect(loadEffect({.kind = EffectKind::preset, .presetName = "aurora"}));
  const auto aurora = it.process(raw);
  EXPECT_EQ(pixel(aurora, 0, 0), (std::vector<uint8_t>{59, 35, 16, 255}));
  EXPECT_EQ(pixel(aurora, 640, 360), pixel(raw, 640, 360));
  it.compositor.setEffect(loadEffect({.kind = EffectKind::preset, .presetName = "nothing"}));
  // An unknown name still gives a background, of another colour, and not a missing effect.
  EXPECT_EQ(pixel(it.process(raw), 0, 0), (std::vector<uint8_t>{100, 58, 36, 255}));

  it.compositor.setEffect(loadEffect({}));
  EXPECT_EQ(it.process(raw, false).pixels, raw.pixels);
}

TEST(FrameCompositor, PutsAPictureBehindThePerson) {
  const TempFolder folder;
  const std::string path = folder / "green.png";
  std::vector<uint8_t> green(64 * 36 * 4);
  // Alpha stays 0 here, which does no harm, as the PNG is written from a format without alpha.
  for (size_t i = 0; i < green.size(); i += 4) green[i + 1] = 200;
  drawn::savePng(path, green, 64, 36);
  Compositor it;
  it.compositor.setEffect(loadEffect({.kind = EffectKind::image, .imagePath = path}));
  const auto raw = drawn::draw(), replaced = it.process(raw);
  EXPECT_EQ(pixel(replaced, 100, 100), (std::vector<uint8_t>{0, 200, 0, 255}));
  EXPECT_EQ(pixel(replaced, 640, 360), pixel(raw, 640, 360));
  EXPECT_FALSE(loadEffect({.kind = EffectKind::image, .imagePath = folder / "none.png"}));
}

TEST(FrameCompositor, BlursMoreInLargerPictures) {
  const struct {
    // With the same radius the factor follows the height: 15 for 720, 10 for 480. In that
    // proportion radius 40 would give 33 and the last case less than 1, but the results stay at 16
    // and 4.
    int width, height, radius, factor;
  } cases[] = {{1280, 720, 12, 15}, {640, 480, 12, 10}, {640, 480, 40, 16}, {160, 120, 2, 4}};
  for (const auto& each : cases) {
    EXPECT_EQ(blurFactor(each.width, each.height, each.radius), each.factor);
  }
}
