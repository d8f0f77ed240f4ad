// Trying out the microphone, with real devices; see tests/media/desktop.
#include <gtest/gtest.h>

#include "media/desktop.h"
#include "providers/devices/audio_test_provider.h"
#include "providers/devices/local_media_provider.h"
#include "services/ringtone_service.h"
#include "support/await.h"
#include "support/memory_secrets.h"

using namespace std::chrono_literals;

namespace app {
namespace {

// Waits for two virtual microphones before each test. A tone on wire_a is heard by mic_a, one on
// wire_b by mic_b.
class MicrophoneTest : public testing::Test {
 protected:
  MicrophoneTest() {
    Desktop::start();
    waitFor([&] { return idOf("mic_a") && idOf("mic_b"); });
  }
  void TearDown() override {
    // Members outlive TearDown(), so the fixture's own share in the lists has to be given up by
    // hand before releaseKept() runs.
    lists.reset();
    releaseKept();
  }
  std::optional<std::string> idOf(const std::string& name) const {
    // The name may be part of the id or of the displayed name; the first device that fits wins.
    for (const auto& device : lists->microphones->state())
      if (device.id.contains(name) || device.name.contains(name)) return device.id;
    return std::nullopt;
  }
  // One level above 0.3 at any moment within five seconds is enough.
  static bool hears(const MicTestController& mic) {
    return waitFor([&] { return std::ranges::any_of(mic.state().levels, [](double level) { return level > 0.3; }); },
                   5s);
  }

  std::shared_ptr<DeviceLists> lists = deviceListsProvider();
};

TEST_F(MicrophoneTest, ShowsHowLoudItIsForAWhile) {
  const Tone tone("wire_a");
  // The test of the microphone lasts three seconds and then ends by itself: further down isRunning
  // turns false without a stop().
  MicTestController mic(3s);
  mic.start(idOf("mic_a"));
  EXPECT_TRUE(hears(mic));
  EXPECT_EQ(mic.state().levels.size(), 7);
  EXPECT_TRUE(waitFor([&] { return !mic.state().isRunning; }));
  EXPECT_FALSE(mic.state().levelUnavailable);
}

TEST_F(MicrophoneTest, FollowsTheLastChoice) {
  // The tone is on the second wire alone, so a level can come only from mic_b. If the stopped or
  // the repeated start of mic_a won, nothing would be heard.
  const Tone tone("wire_b");
  MicTestController mic;
  mic.start(idOf("mic_a"));
  mic.stop();
  mic.start(idOf("mic_a"));
  mic.switchDevice(idOf("mic_b"));
  EXPECT_TRUE(hears(mic));
  mic.stop();
  // Leaves time for a late level or a late start to show itself; the state must still equal a
  // fresh one.
  letPass(200ms);
  EXPECT_EQ(mic.state(), MicTest());
}

TEST_F(MicrophoneTest, SaysWhenNothingIsHeard) {
  MicTestController patient;
  // There is no tone in this test, so the controller has to give up listening by itself.
  patient.start(idOf("mic_a"));
  EXPECT_TRUE(waitFor([&] { return patient.state().levelUnavailable; }));
  EXPECT_FALSE(patient.state().isRunning);
  // A new start takes back the earlier verdict at once, before anything has been measured.
  patient.start(idOf("mic_a"));
  EXPECT_FALSE(patient.state().levelUnavailable);

  // No element is called "nothing", so this microphone cannot be opened. That must end in the same
  // state as silence, with everything else at its default.
  lists->microphones->set({{.kind = Device::Kind::microphone, .id = "broken", .elements = "nothing"}});
  patient.start("broken");
  EXPECT_TRUE(waitFor([&] { return patient.state() == MicTest{.levelUnavailable = true}; }));
}

// Keeps no device lists of its own, so that nothing in the fixture holds devices open.
class OwnSounds : public testing::Test {
 protected:
  void TearDown() override { releaseKept(); }
};

/// Outside meetings, when nothing else keeps the speakers open.
TEST_F(OwnSounds, AreHeardWhenNobodyIsInAMeeting) {
  Desktop::start();
  const auto secrets = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
  const auto local = localMediaProvider();
  ASSERT_TRUE(waitFor([&] { return local->state().speakers.has_value(); }));
  const auto asItIs = std::make_shared<media::Processing>();
  // Without processing, the level measured is that of the sound as it is played.
  asItIs->enable(false);
  media::Microphone ear(asItIs, [](const media::DeviceError&) {}, "ear");
  // In PulseAudio, the monitor of an output is a source that delivers whatever is played on it, so
  // the ear hears the program's own sounds.
  await(ear.use({.elements = "pulsesrc device=" + local->state().speakers->id + ".monitor"}));
  await(ear.turnOn());
  const auto isHeard = [&] { return ear.level() > 0.02; };

  const auto test = start(playSpeakerTest());
  EXPECT_TRUE(waitFor(isHeard));
  EXPECT_TRUE(await(test));
  EXPECT_TRUE(waitFor([&] { return !isHeard(); }));

  // Comes before the first use of local->speakers, and the result is kept until the end of the
  // test.
  auto hearing = local->hear();
  ringtoneServiceProvider()->start(*local->speakers);
  // Stopped right after the start, the ringing must not begin late; half a second would let it be
  // heard.
  ringtoneServiceProvider()->stop();
  letPass(500ms);
  EXPECT_FALSE(isHeard());
  ringtoneServiceProvider()->start(*local->speakers);
  EXPECT_TRUE(waitFor(isHeard));
  ringtoneServiceProvider()->stop();
  EXPECT_TRUE(waitFor([&] { return !isHeard(); }));
}

}  // namespace
}  // namespace app
