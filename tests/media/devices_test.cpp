// Camera, microphone, speakers and screens against real sound and video servers.
#include "media/devices.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <mutex>
#include <set>
#include <thread>

#include "desktop.h"
#include "media/capture/camera.h"
#include "media/capture/microphone.h"
#include "media/playout/speakers.h"
#include "services/ui_sound_service.h"
#include "support/await.h"
#include "support/message_bus.h"

using namespace std::chrono_literals;
using media::Device;
using media::DeviceError;
using media::Piece;
using Kind = Device::Kind;
using Sound = std::vector<int16_t>;

namespace {

const auto kIgnore = [](const DeviceError&) {};

int shell(const std::string& command) { return std::system(command.c_str()); }

class Tape {
 public:
  void add(const Piece& piece) {
    const std::lock_guard lock(mutex_);
    sound_.insert(sound_.end(), piece.begin(), piece.end());
  }
  Sound take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(sound_, {});
  }
  double milliseconds() {
    const std::lock_guard lock(mutex_);
    return sound_.size() / 48.;
  }

 private:
  std::mutex mutex_;
  Sound sound_;
};

int steepest(const Sound& sound) {  // a click is a step
  int step = 0;
  for (size_t i = 1; i < sound.size(); ++i) step = std::max(step, std::abs(sound[i] - sound[i - 1]));
  return step;
}
double decibels(const Sound& sound) {
  double sum = 1;
  for (const double sample : sound) sum += sample * sample;
  return 10 * std::log10(sum / (sound.size() + 1));
}

/// Before the first test of all: where GStreamer has once found no PipeWire, it never asks for cameras there again.
struct DevicesFirst : testing::Environment {
  void SetUp() override { Desktop::start(); }
};
const auto* const devicesFirst = testing::AddGlobalTestEnvironment(new DevicesFirst);

class DevicesTest : public testing::Test {
 protected:
  Device find(Kind kind, const std::string& id) const {
    for (auto& device : devices.list(kind))
      if (device.id == id) return device;
    return {};
  }
  bool has(Kind kind, const std::string& id) const { return !find(kind, id).id.empty(); }

  int changes = 0;
  media::Devices devices{[this] { ++changes; }};
};

TEST_F(DevicesTest, ComeAndGoAndNeverIncludeWhatIsPlayed) {
  ASSERT_TRUE(waitFor([&] { return has(Kind::camera, "webcam"); }));
  EXPECT_EQ(devices.list(Kind::microphone).front().id, "mic_a");
  EXPECT_TRUE(has(Kind::speaker, "speaker_a"));
  EXPECT_FALSE(has(Kind::microphone, "speaker_a.monitor"));
  EXPECT_FALSE(has(Kind::microphone, "wire_a.monitor"));

  changes = 0;
  shell("pactl load-module module-null-sink sink_name=headset >$XDG_RUNTIME_DIR/headset");
  EXPECT_TRUE(waitFor([&] { return changes && has(Kind::speaker, "headset"); }));
  shell("pactl unload-module $(cat $XDG_RUNTIME_DIR/headset)");
  EXPECT_TRUE(waitFor([&] { return !has(Kind::speaker, "headset"); }));
}

TEST_F(DevicesTest, ATrackGoesOnInAnotherSizeAndWithAnotherCameraUntilItIsTurnedOff) {
  std::atomic<int> frames = 0, width = 0;
  media::Camera camera(kIgnore);
  const auto tap = camera.track()->tap([&](const media::FramePtr& frame) {
    width = frame->width;
    ++frames;
  });
  const Device own{.kind = Kind::camera, .elements = "videotestsrc is-live=true"};
  await(camera.turnOn(own));
  EXPECT_GT(frames, 0);
  EXPECT_EQ(width, 1280);
  await(camera.turnOn(own, {.width = 320, .height = 240, .fps = 20}));
  EXPECT_EQ(width, 320);
  // The same track goes on with the desktop's camera, and a size that this one doesn't have. It is opened only once:
  // its pipewiresink may give nothing when it is linked anew.
  ASSERT_TRUE(waitFor([&] { return has(Kind::camera, "webcam"); }));
  await(camera.turnOn(find(Kind::camera, "webcam"), {.width = 640, .height = 480, .fps = 20}));
  EXPECT_EQ(width, 640);
  const auto keepsItsPace = [&] {
    frames = 0;
    letPass(1s);
    return std::abs(frames - 20) <= 4;
  };
  EXPECT_TRUE(waitFor(keepsItsPace)) << frames;
  camera.turnOff();
  frames = 0;
  letPass(200ms);
  EXPECT_EQ(frames, 0);
}

TEST_F(DevicesTest, ACameraThatCannotBeOpenedIsOffAgain) {
  media::Camera camera(kIgnore);
  try {
    await(camera.turnOn({.kind = Kind::camera, .elements = "v4l2src device=/dev/nothing"}));
    ADD_FAILURE() << "it opened";
  } catch (const DeviceError& error) {
    EXPECT_EQ(error.reason, DeviceError::Reason::gone);
  }
  EXPECT_FALSE(camera.isOn());
}

TEST_F(DevicesTest, TheMicrophoneIsSwitchedWithoutAClickOrAGap) {
  const Tone one("wire_a"), other("wire_b");
  const auto processing = std::make_shared<media::Processing>();
  media::Microphone microphone(processing, kIgnore);
  Tape tape;
  std::atomic<std::chrono::milliseconds> late = 0ms;
  const auto tap = microphone.track()->tap([&](const Piece& piece) {
    std::this_thread::sleep_for(late.exchange(0ms));
    tape.add(piece);
  });
  await(microphone.use(find(Kind::microphone, "mic_a")));
  await(microphone.turnOn());
  ASSERT_TRUE(waitFor([&] { return microphone.level() > 0.05; }));
  gint64 start = 0;
  const auto begin = [&] { tape.take(), start = g_get_monotonic_time(); };
  // Sound may come late, but all of it comes.
  const auto isComplete = [&] {
    return waitFor([&] { return std::abs(tape.milliseconds() - (g_get_monotonic_time() - start) / 1000.) < 60; });
  };
  begin();
  late = 700ms;  // on a busy machine
  letPass(1s);
  EXPECT_TRUE(isComplete());
  const int usual = steepest(tape.take());
  const auto switchesWell = [&](const char* other) {
    begin();
    await(microphone.use(find(Kind::microphone, other)));
    letPass(300ms);
    EXPECT_TRUE(isComplete());
    return steepest(tape.take()) < 3 * usual;
  };
  // The tones have gaps of their own when the machine is busy, but not each time.
  EXPECT_TRUE(switchesWell("mic_b") || switchesWell("mic_a") || switchesWell("mic_b"));

  // Muted, it still notices that somebody speaks.
  microphone.turnOff();
  const auto isSilent = [&] {
    tape.take();
    letPass(300ms);
    return std::ranges::all_of(tape.take(), [](int sample) { return sample == 0; });
  };
  EXPECT_TRUE(waitFor(isSilent));
  EXPECT_TRUE(waitFor([&] { return microphone.level() > 0.05; }));

  // A device that doesn't open leaves the former one in use.
  await(microphone.turnOn());
  EXPECT_THROW(await(microphone.use({.kind = Kind::microphone, .elements = "pulsesrc server=none"})), DeviceError);
  tape.take();
  EXPECT_TRUE(waitFor([&] { return tape.milliseconds() > 0; }));
}

// On a busy machine everybody would be heard late. Users may not see to it themselves: the desktop does it for them.
TEST_F(DevicesTest, SoundGoesFirst) {
  const MessageBus bus;
  g_setenv("DBUS_SYSTEM_BUS_ADDRESS", bus.address().c_str(), TRUE);
  GDBusConnection* helper = bus.connect("org.freedesktop.RealtimeKit1");
  struct {
    std::mutex mutex;
    std::set<guint64> threads;
  } helped;
  const auto help = [](GDBusConnection*, GDBusMessage* message, gboolean incoming, gpointer data) {
    if (!incoming || g_strcmp0(g_dbus_message_get_member(message), "MakeThreadHighPriority") != 0) return message;
    guint64 thread = 0;
    g_variant_get(g_dbus_message_get_body(message), "(ti)", &thread, nullptr);
    auto* to = static_cast<decltype(helped)*>(data);
    const std::lock_guard lock(to->mutex);
    to->threads.insert(thread);
    return message;
  };
  g_dbus_connection_add_filter(helper, help, &helped, nullptr);

  media::Microphone microphone(std::make_shared<media::Processing>(), kIgnore);
  std::atomic<guint64> hearing = 0;
  const auto tap = microphone.track()->tap([&](const Piece&) { hearing = guint64(gettid()); });
  await(microphone.use(find(Kind::microphone, "mic_a")));
  await(microphone.turnOn());
  EXPECT_TRUE(waitFor([&] {
    const std::lock_guard lock(helped.mutex);
    return hearing && (helped.threads.contains(hearing) || getpriority(PRIO_PROCESS, id_t(hearing)) < 0);
  }));
  EXPECT_EQ(getpriority(PRIO_PROCESS, 0), 0);
  g_dbus_connection_close_sync(helper, nullptr, nullptr);
  g_object_unref(helper);
  g_unsetenv("DBUS_SYSTEM_BUS_ADDRESS");
}

/// What comes out of a loudspeaker during a second, however long it takes until one can listen.
Sound listenTo(const std::string& speaker) {
  const std::string file = std::string(std::getenv("XDG_RUNTIME_DIR")) + "/heard";
  shell("timeout 5 parec -d " + speaker + ".monitor --rate=48000 --channels=1 --format=s16le --latency-msec=20 " +
        "| head -c 105600 >" + file);
  gsize size = 0;
  g_autofree char* bytes = nullptr;
  g_file_get_contents(file.c_str(), &bytes, &size, nullptr);
  const auto* samples = reinterpret_cast<const int16_t*>(bytes);
  return {samples, samples + size / 2};
}

TEST_F(DevicesTest, VoicesAreMixedWithoutGapsAndFollowTheChosenSpeakers) {
  media::Speakers speakers(std::make_shared<media::Processing>(), kIgnore);
  const auto one = media::AudioTrack::create("one"), other = media::AudioTrack::create("other");
  const auto play = [&] { return std::array{speakers.play(*one), speakers.play(*other)}; };
  auto playing = play();
  // Two people shout. Their sound comes by a clock that is 0.1% fast, and late once a second.
  std::jthread talk([&](std::stop_token stop) {
    const auto start = std::chrono::steady_clock::now();
    for (int64_t n = 0; !stop.stop_requested(); n += 480) {
      Piece piece;
      for (int i = 0; i < 480; ++i) piece[i] = 25000 * std::sin((n + i) * 2 * M_PI * 300 / 48000);
      one->push(piece);
      other->push(piece);
      const auto late = n % 48000 == 0 ? 15ms : 0ms;
      std::this_thread::sleep_until(start + std::chrono::microseconds(int64_t(n / 0.048048)) + late);
    }
  });
  // A busy machine leaves gaps of its own, but not each time if the sound server has more in hand than usual.
  const Device patient{.kind = Kind::speaker,
                       .id = "patient",
                       .elements = "pulsesink device=speaker_a buffer-time=150000 latency-time=5000"};
  await(speakers.use(find(Kind::speaker, "speaker_a")));  // first: it also opens well while others are closing
  await(speakers.use(patient));
  letPass(3s);
  const auto isClean = [](const Sound& heard) {
    return heard.size() > 30000 && steepest(heard) < 2000 && std::ranges::max(heard) < 32700;
  };
  EXPECT_TRUE(waitFor([&] { return isClean(listenTo("speaker_a")); }));
  await(speakers.use(find(Kind::speaker, "speaker_b")));
  EXPECT_TRUE(waitFor([&] { return decibels(listenTo("speaker_a")) < 10; }));
  EXPECT_TRUE(waitFor([&] { return decibels(listenTo("speaker_b")) > 60; }));
  const auto hangUpInTheMiddleOfAWord = [&] {
    playing = play();
    std::jthread leave([&] {
      std::this_thread::sleep_for(600ms);
      for (auto& voice : playing) voice = {};
    });
    return listenTo("speaker_a");
  };
  await(speakers.use(patient));
  for (auto& voice : playing) voice = {};
  letPass(1s);  // nothing is turned down any more when both begin to shout
  EXPECT_TRUE(waitFor([&] {
    const auto last = hangUpInTheMiddleOfAWord();
    return isClean(last) && decibels(last) > 60 && last.back() == 0;
  }));
}

// All speakers of a program share one connection to the sound server, which ends with the last of them.
TEST_F(DevicesTest, SpeakersOpenWhileTheLastOnesClose) {
  const auto speaker = find(Kind::speaker, "speaker_a");
  for (int i = 0; i < 300; ++i) {
    media::Speakers speakers(std::make_shared<media::Processing>(), kIgnore);
    const auto opening = app::start(speakers.use(speaker));
    letPass(std::chrono::milliseconds(i % 20));
  }
}

TEST_F(DevicesTest, TheProgramsOwnSoundsComeFromTheChosenSpeakersOnce) {
  media::Speakers speakers(std::make_shared<media::Processing>(), kIgnore);
  await(speakers.use(find(Kind::speaker, "speaker_b")));
  app::UiSoundService sounds;
  const auto isHeard = [&] { return decibels(listenTo("speaker_b")) > 50; };
  EXPECT_TRUE(waitFor([&] { return sounds.playRecordingOn(speakers), isHeard(); }));
  EXPECT_TRUE(waitFor([&] { return !isHeard(); }));
}

}  // namespace
