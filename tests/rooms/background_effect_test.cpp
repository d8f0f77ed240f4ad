// What stands behind the user, with the program's own service behind it.
#include <gdk-pixbuf/gdk-pixbuf.h>

#include <fstream>

#include "host/background_effects.h"
#include "host/local_recording.h"
#include "host/recorded_file.h"
#include "providers/room/local_recording_provider.h"
#include "rooms/room_engine.h"
#include "services/loopback_track.h"

using namespace std::chrono_literals;

namespace app {
namespace {

using Type = BackgroundEffect::Type;

// Runs the app's effect service and the host's side of it on one messenger. The room is a plain
// green or blue picture and the chosen background a red one, so a single colour tells whether the
// effect or the room is seen.
class BackgroundEffects : public RoomEngine {
 protected:
  void SetUp() override {
    // The replacements are made before RoomEngine::SetUp(), so that whatever is set up there
    // already finds them.
    replaced.push_back(hostServicesProvider.replace([this] { return messenger; }));
    replaced.push_back(backgroundEffectServiceProvider.replace(
        [this] { return std::make_shared<BackgroundEffectService>(folder / "kept"); }));
    RoomEngine::SetUp();
    lists->cameras->set({cameraBefore("green")});
  }

  // The colour serves as the device's id and as the pattern of videotestsrc, so it has to be a
  // name which that element knows.
  static Device cameraBefore(const std::string& colour) {
    return {.kind = Device::Kind::camera, .id = colour, .elements = "videotestsrc is-live=true pattern=" + colour};
  }

  /// A red picture. `lying`: as a phone saves it that was held upright.
  std::string picture(const std::string& name, int width, int height, bool lying = false) {
    GdkPixbuf* pixels = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, width, height);
    // The number is read as red, green, blue and opacity, one byte each: full red, fully opaque.
    gdk_pixbuf_fill(pixels, 0xFF0000FF);
    char* data = nullptr;
    gsize size = 0;
    gdk_pixbuf_save_to_buffer(pixels, &data, &size, "jpeg", nullptr, nullptr);
    g_object_unref(pixels);
    // GLib allocated the data, so it is copied into the string first and then given back with
    // g_free().
    std::string jpeg(data, size);
    g_free(data);
    using namespace std::string_literals;
    if (lying) {
      // The block goes in at offset 2, right behind the two bytes that open a JPEG. The s suffix
      // matters: the pieces contain zero bytes, and a plain C string would end at the first of
      // them.
      jpeg.insert(2, "\xFF\xE1\0\x22"s + "Exif\0\0II*\0\x08\0\0\0"s + "\x01\0\x12\x01\x03\0\x01\0\0\0\x06\0\0\0"s +
                         "\0\0\0\0"s);
    }
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before its path is handed out.
    std::ofstream(folder / name) << jpeg;
    return folder / name;
  }
  /// Joins with the camera on. What the other gets of it.
  std::shared_ptr<media::VideoTrack> showMyselfTo(Other& other) {
    join();
    await(local->setCameraEnabled(true));
    // Gives null if the camera does not arrive in time, so callers check the track before they
    // watch it.
    return other.arrives(identity(), Source::camera) ? other.find(identity(), Source::camera)->video : nullptr;
  }
  int failures() const { return backgroundEffectFailuresProvider()->state(); }

  // Declared before the host, which is built on it: members are destroyed in reverse order, so the
  // host goes first.
  std::shared_ptr<Messenger> messenger = std::make_shared<Messenger>();
  // An optional, so that a test can put another host in its place or go without one.
  std::optional<zunaro::BackgroundEffects> host{std::in_place, *messenger, "app/assets/models"};
};

/// Counts what somebody is shown, by colour. A muted track is black.
struct Watcher {
  explicit Watcher(media::VideoTrack& track)
      : tap(track.tap([this](const media::FramePtr& frame) {
          const auto middle = [&](int plane) {
            // The two colour planes are half as wide and half as high as the picture, so a quarter
            // of its size is their middle. In a picture of 640 by 360 they have 320 by 180
            // samples, and column 160 in row 90 is read.
            return frame->plane[plane][frame->height / 4 * frame->stride[plane] + frame->width / 4];
          };
          // Plane 1 is high for blue; plane 2 is high for red and low for green. Black lies near
          // 128 in both and is counted nowhere.
          green += middle(2) < 80;
          blue += middle(1) > 180;
          red += middle(2) > 180;
        })) {}
  // The counters stand before the tap, so they are ready before the first picture is counted, and
  // the tap is gone before they are.
  std::atomic<int> green = 0, blue = 0, red = 0;
  media::Tap tap;
};

/// Whether the count gets above `least`. A busy machine may take seconds for each picture, but they keep coming.
testing::AssertionResult growsBeyond(const std::atomic<int>& pictures, int least) {
  // Waits for one step at a time, so the time allowed starts anew with each increase. With least
  // at 3, it goes on from whatever count it sees until that is 4 or more, and fails when the count
  // stands still for one whole wait.
  for (int seen; (seen = pictures) <= least;)
    if (!waitFor([&] { return pictures > seen; })) return testing::AssertionFailure() << "only " << seen;
  return testing::AssertionSuccess();
}

TEST_F(BackgroundEffects, NobodySeesTheRoomOnceThereIsOne) {
  Other ben("ben-ben-ben");
  const auto track = showMyselfTo(ben);
  ASSERT_TRUE(track);
  Watcher watcher(*track);
  ASSERT_TRUE(growsBeyond(watcher.green, 3));

  // What is on its way may come at any time, so the room has another colour from now on.
  await(local->setCameraEnabled(false));
  lists->cameras->set({cameraBefore("blue")});
  const auto red = await(backgroundEffectServiceProvider()->keepPicture(picture("red.jpg", 64, 36)));
  ASSERT_TRUE(red);
  // The choice is started but not awaited, so the camera is turned on while the effect is still
  // being prepared. That is the moment at which the room could slip through.
  const auto choosing = start(local->setBackgroundEffect(*red));  // and at once:
  await(local->setCameraEnabled(true));
  await(choosing);
  EXPECT_TRUE(growsBeyond(watcher.red, 10));
  // The room is blue by now, so a single blue picture among the red ones means it was seen.
  EXPECT_EQ(watcher.blue, 0);

  // Without the effect the blue room does appear, which shows that the watcher would have noticed
  // it before.
  await(local->setBackgroundEffect({}));
  EXPECT_TRUE(growsBeyond(watcher.blue, 3));
  EXPECT_EQ(failures(), 0);
}

// Pictures go on leaving while only the line for signals is broken.
TEST_F(BackgroundEffects, HoldAlsoWhileTheConnectionIsBeingRepaired) {
  Other ben("ben-ben-ben");
  const auto track = showMyselfTo(ben);
  ASSERT_TRUE(track);
  Watcher watcher(*track);
  ASSERT_TRUE(growsBeyond(watcher.green, 3));
  const auto red = await(backgroundEffectServiceProvider()->keepPicture(picture("red.jpg", 64, 36)));

  server->act("member/drop", {{"user", identity()}, {"slow", 3}});
  // The effect has to be chosen during the repair, so the test waits until it has begun.
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  await(local->setBackgroundEffect(*red));
  // The room turns blue only after the effect is in force and while the camera is on, so blue
  // pictures could come only from a camera that bypasses the effect.
  lists->cameras->set({cameraBefore("blue")});
  EXPECT_TRUE(growsBeyond(watcher.red, 10));
  EXPECT_EQ(watcher.blue, 0);
}

TEST_F(BackgroundEffects, AreInTheRecordingToo) {
  const zunaro::LocalRecording recorder(messenger);
  const auto recording = localRecordingControllerProvider();
  join();
  server->act("member/may-record", {{"user", identity()}});
  // The scene is the user alone, so the middle of the recorded picture is the user's own camera
  // with its background.
  const auto filming = recording->film([this] {
    const std::vector me = {room->state().participants.front()};
    return RecordingSceneInput{.participants = me, .visible = me};
  });
  const auto red = await(backgroundEffectServiceProvider()->keepPicture(picture("red.jpg", 64, 36)));
  await(local->setBackgroundEffect(*red));
  await(local->setCameraEnabled(true));
  ASSERT_TRUE(sends(true, false));

  ASSERT_TRUE(await(recording->start("stand-up", "")));
  letPass(2s);
  await(local->setBackgroundEffect({}));
  letPass(2s);
  const auto file = await(recording->stop());
  ASSERT_TRUE(file) << file.error().message;
  // Red is the effect and green the camera without it. Two seconds of each are recorded, so the
  // file must show red first and then green; red after the first green would mean the effect had
  // returned.
  int reds = 0, greens = 0;
  for (const auto& [r, g, b] : recorded::middles(*file)) {
    greens += g > 180;
    reds += r > 180;
    EXPECT_FALSE(r > 180 && greens) << "the picture came back";
  }
  EXPECT_GT(reds, 7);
  EXPECT_GT(greens, 7);
  std::filesystem::remove(*file);
}

TEST_F(BackgroundEffects, ChangeWithoutAPause) {
  Other ben("ben-ben-ben");
  // Prepared before anything is measured, so that working on the large picture does not count as a
  // pause.
  const auto wide = await(backgroundEffectServiceProvider()->keepPicture(picture("wide.jpg", 1920, 1080)));
  const auto track = showMyselfTo(ben);
  ASSERT_TRUE(track);
  using Clock = std::chrono::steady_clock;
  std::atomic<Clock::time_point> last = Clock::time_point();
  std::atomic<Clock::duration> longest = Clock::duration();
  const auto tap = track->tap([&](const media::FramePtr&) {
    // exchange() gives the arrival before this one; the first picture has none and is left out.
    // Arrivals at 100, 160 and 400 ms make gaps of 60 and 240, and the longest is 240.
    const auto now = Clock::now(), before = last.exchange(now);
    if (before != Clock::time_point()) longest = std::max(longest.load(), now - before);
  });
  ASSERT_TRUE(waitFor([&] { return last.load() != Clock::time_point(); }));
  letPass(1s);  // the connection finds its pace
  // Alone it is 60 ms. A busy machine makes pauses of its own, also while an effect stays.
  Clock::duration changing, staying;
  // Measures each effect twice: while it is being set, and while it just stays. The second shows
  // what pauses the machine makes by itself. If those reach 60 ms, a change may take just under
  // 300; if they reach 200 ms, just under 400.
  const auto isSmooth = [&] {
    changing = staying = {};
    for (const auto& effect : {BackgroundEffect{.type = Type::blur}, *wide, BackgroundEffect()}) {
      for (auto* pause : {&changing, &staying}) {
        // Reset before the change, so that a gap which begins with it is counted too.
        longest = Clock::duration();
        if (pause == &changing) await(local->setBackgroundEffect(effect));
        letPass(700ms);
        *pause = std::max(*pause, longest.load());
      }
    }
    return changing < std::max<Clock::duration>(300ms, 2 * staying);
  };
  // One smooth round is enough; a round disturbed by other work on the machine is measured again,
  // until the time for waiting is over.
  EXPECT_TRUE(waitFor(isSmooth)) << changing << ", " << staying;
}

TEST_F(BackgroundEffects, AFailureIsToldAndLeavesWhatWasBefore) {
  // Nobody joins a meeting here; the capture alone lets the camera run, and it is held until the
  // end of the test.
  const auto capturing = local->capture();
  await(local->setCameraEnabled(true));
  const BackgroundEffect blur{.type = Type::blur};
  await(local->setBackgroundEffect(blur));
  const auto blurred = local->state().picture;
  // With an effect, the picture shown is a track other than the camera's own.
  EXPECT_NE(blurred, local->camera.track());
  // The file does not exist, so the change fails. It is counted once, and both the remembered
  // choice and the very track that was shown stay as they were.
  await(local->setBackgroundEffect({.type = Type::customImage, .filePath = "/nowhere.jpg"}));
  EXPECT_EQ(failures(), 1);
  EXPECT_EQ(preMeetingPreferencesProvider()->state().backgroundEffect, blur);
  EXPECT_EQ(local->state().picture, blurred);
  EXPECT_TRUE(local->camera.isOn());
}

TEST_F(BackgroundEffects, WithoutAPersonFinderTheCameraGoesOnAsItIs) {
  host.reset();
  // There are no models in this place, so people cannot be told from what is behind them. The
  // failure is counted and the camera's own track is shown.
  host.emplace(*messenger, "/nowhere");
  const auto capturing = local->capture();
  await(local->setBackgroundEffect({.type = Type::blur}));
  await(local->setCameraEnabled(true));
  EXPECT_EQ(failures(), 1);
  EXPECT_EQ(local->state().picture, local->camera.track());
}

TEST_F(BackgroundEffects, MayComeThroughAVirtualCameraButTheRoomNeverDoes) {
  // The test now plays the host itself and offers a virtual camera instead of finding people.
  host.reset();
  // Put behind the source below, this gives "videotestsrc is-live=true pattern=red ! nothing",
  // which cannot be built because there is no such element.
  std::string device = "red ! nothing";
  // The path is taken by value, so that the coroutine has its own copy however long it lives.
  const auto answer = [](std::string path) -> Task<MethodReply> {
    co_return ValueMap{{"kind", "v4l2"}, {"device", path}};
  };
  // device is captured by reference and read at each call, so assigning to it later changes the
  // next answer.
  const auto channel =
      messenger->handle("zunaro/background_effects", [&](std::string, Value) { return answer(device); });
  // The source is shared beyond this test, so the old one is kept and put back at the end.
  const auto real = std::exchange(loopbackSource, "videotestsrc is-live=true pattern=");
  const auto capturing = local->capture();
  await(local->setBackgroundEffect({.type = Type::blur}));
  await(local->setCameraEnabled(true));
  EXPECT_EQ(failures(), 1);
  // A host that offers a virtual camera which then fails is not a reason to show the room: the
  // picture is still not the camera's own track.
  EXPECT_NE(local->state().picture, local->camera.track());

  device = "red";
  // Another radius makes this a different effect from the one that failed.
  await(local->setBackgroundEffect({.type = Type::blur, .blurRadius = 20}));
  Watcher watcher(*local->state().picture);
  EXPECT_TRUE(growsBeyond(watcher.red, 3));
  await(local->setCameraEnabled(false));
  watcher.red = 0;
  letPass(300ms);
  // Red would be the virtual camera going on by itself, green would be the room; with the camera
  // off neither may come.
  EXPECT_EQ(watcher.red + watcher.green, 0);

  await(local->setBackgroundEffect({}));
  EXPECT_EQ(local->state().picture, local->camera.track());
  EXPECT_EQ(failures(), 1);
  loopbackSource = real;
}

TEST_F(BackgroundEffects, OwnPicturesAreKeptReadyForUse) {
  const auto service = backgroundEffectServiceProvider();
  // Stored as 4000 by 3000 but marked as held upright, it counts as 3000 by 4000. Brought down to
  // a height of 1080, the width is 3000 * 1080 / 4000 = 810.
  const auto original = picture("holiday.jpg", 4000, 3000, true);
  const auto kept = await(service->keepPicture(original));
  ASSERT_TRUE(kept);
  EXPECT_EQ(kept->displayName, "holiday.jpg");
  // What is kept must be a file of its own, still there when the user deletes the original.
  std::filesystem::remove(original);
  int width = 0, height = 0;
  ASSERT_TRUE(gdk_pixbuf_get_file_info(kept->filePath->c_str(), &width, &height));
  EXPECT_EQ(width, 810);
  EXPECT_EQ(height, 1080);

  service->saveEffect(*kept);
  EXPECT_EQ(service->loadSavedEffect(), *kept);
  // Another one that is only looked at leaves the chosen one alone.
  const auto other = await(service->keepPicture(picture("other.jpg", 30, 20)));
  EXPECT_EQ(service->loadSavedEffect(), *kept);
  // A saved choice whose picture has gone loads as no effect.
  std::filesystem::remove(*kept->filePath);
  EXPECT_EQ(service->loadSavedEffect(), BackgroundEffect());

  std::ofstream(folder / "broken.jpg") << "no picture";
  EXPECT_FALSE(await(service->keepPicture(folder / "broken.jpg")));
  EXPECT_EQ(failures(), 0) << "the effect in force stays";
}

TEST_F(BackgroundEffects, OnlyWhatIsStillOfferedIsLoaded) {
  const auto service = backgroundEffectServiceProvider();
  const auto preset = kBackgroundPresets.front().effect();
  service->saveEffect(preset);
  EXPECT_EQ(service->loadSavedEffect(), preset);
  // Texts as they may lie in the storage, each with the effect expected from it. What cannot be
  // read, an unknown type and a picture that is not among the presets all give no effect, while a
  // radius of 7.9 is cut to 7.
  const std::pair<const char*, BackgroundEffect> stored[] = {
      {"", {}},
      {"no JSON", {}},
      {"{}", {}},
      {R"({"type": "blur", "blurRadius": 7.9})", {.type = Type::blur, .blurRadius = 7}},
      {R"({"type": "hologram"})", {}},
      {R"({"type": "presetImage", "assetPath": "assets/images/backgrounds/cellar.jpg"})", {}},
  };
  for (const auto& [text, effect] : stored) {
    // Written past saveEffect(), which would not produce such texts.
    storageServiceProvider()->setString("background_effect", text);
    EXPECT_EQ(service->loadSavedEffect(), effect) << text;
  }
}

}  // namespace
}  // namespace app
