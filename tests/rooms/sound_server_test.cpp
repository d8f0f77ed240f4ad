// The user's microphone and speakers with a real sound server, also while it is restarted.
#include <gtest/gtest.h>

#include "media/desktop.h"
#include "providers/devices/local_media_provider.h"
#include "support/await.h"
#include "support/memory_secrets.h"

using namespace std::chrono_literals;

namespace app {
namespace {

class SoundServer : public testing::Test {
 protected:
  // The secrets are replaced before localMediaProvider is asked for, so that the media found here
  // starts with the ones in memory.
  void SetUp() override {
    Desktop::start();
    secrets = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
    micModeProvider()->set(MicMode::originalSound);  // a steady tone would pass for noise
    media = localMediaProvider();
    capturing = media->capture();
  }
  // The subscription goes before the media it came from, and releaseKept follows once the test
  // holds neither of them.
  void TearDown() override {
    preMeetingPreferencesProvider()->set({});  // what was chosen is remembered
    capturing = {};
    media.reset();
    releaseKept();
  }
  // Holding capturing keeps the capture going; the tests assign {} to end it and call capture() to
  // begin again.
  Subscription secrets, capturing;
  std::shared_ptr<LocalMedia> media;
};

// The exit status is that of grep, the last in the pipe: 0 if some line has the name with RUNNING
// behind it. A sink that exists but has nothing to play doesn't count.
bool playsOn(const std::string& speakers) {
  return std::system(("pactl list short sinks | grep -q '" + speakers + ".*RUNNING'").c_str()) == 0;
}

TEST_F(SoundServer, PlaysOnTheChosenSpeakersAndOnTheDefaultOnesAgain) {
  const auto usual = media->state().speakers.value().id;
  // The steps below need two different sinks, whichever of them is the usual one.
  const auto other = usual == "speaker_b" ? "speaker_a" : "speaker_b";
  EXPECT_TRUE(waitFor([&] { return playsOn(usual); }));
  EXPECT_TRUE(await(media->switchAudioOutputDevice(other)));
  // Both halves are needed: sound that merely started on the new sink and went on in the old one
  // would pass the first.
  EXPECT_TRUE(waitFor([&] { return playsOn(other) && !playsOn(usual); }));
  EXPECT_TRUE(await(media->switchAudioOutputDevice("")));
  EXPECT_TRUE(waitFor([&] { return playsOn(usual) && !playsOn(other); }));
}

// For a film in the chat of a past meeting.
TEST_F(SoundServer, PlaysAlsoOutsideMeetingsAndListensToNobody) {
  const auto speakers = media->state().speakers.value().id;
  await(media->setMicrophoneEnabled(true));
  capturing = {};
  EXPECT_TRUE(waitFor([&] { return !playsOn(speakers); }));
  auto hearing = media->hear();
  EXPECT_TRUE(waitFor([&] { return playsOn(speakers); }));
  // The microphone was enabled above, but hearing alone doesn't open it. The wish is kept, and the
  // next capture() turns it on without being told again.
  EXPECT_FALSE(media->microphone.isOn());
  capturing = media->capture();
  EXPECT_TRUE(waitFor([&] { return media->microphone.isOn(); }));
  capturing = {};
  // Checked without waiting: the microphone has to be off as soon as the subscription is gone. The
  // speakers play on because hearing still holds them.
  EXPECT_FALSE(media->microphone.isOn());
  EXPECT_TRUE(playsOn(speakers));
  hearing = {};
  EXPECT_TRUE(waitFor([&] { return !playsOn(speakers); }));
}

TEST_F(SoundServer, TheSpeakersFollowAHeadsetOnceAndItGoesWithOneNotice) {
  const auto made = [](Device::Kind kind, const std::string& id, const std::string& group) {
    const char* elements = kind == Device::Kind::speaker ? "pulsesink" : "pulsesrc";
    return Device{.kind = kind, .id = id, .group = group, .name = id, .elements = elements};
  };
  using enum Device::Kind;
  // The group ties the halves together: worn and phones share "headset", inside and card share
  // "card". The monitor has no partner, yet comes first in the list of speakers.
  const auto inside = made(microphone, "inside", "card"), worn = made(microphone, "headset's", "headset");
  const auto monitor = made(speaker, "monitor", "monitor"), card = made(speaker, "card", "card"),
             phones = made(speaker, "phones", "headset");
  const auto lists = deviceListsProvider();
  lists->microphones->set({inside, worn});
  lists->speakers->set({monitor, card, phones});
  EXPECT_EQ(media->state().speakers, monitor);
  await(media->switchMicrophoneDevice(worn.id));
  EXPECT_EQ(media->state().speakers, phones);
  // Cleared before the listener is added, so that an older notice can't be counted. Both lists
  // then lose their half of the headset, and one notice with the microphone's name must come of
  // it.
  deviceGoneProvider()->set({});
  std::vector<std::string> notices;
  const auto reading = deviceGoneProvider()->listen([&](const auto& gone) { notices.push_back(gone->label); });
  lists->microphones->set({inside});
  lists->speakers->set({monitor, card});
  EXPECT_EQ(notices, std::vector{worn.name});
  EXPECT_EQ(media->state().speakers, monitor) << "sound goes to whatever belongs to the microphone in use now";

  // Plugged in again, the headset takes the speakers back without a new choice.
  lists->microphones->set({inside, worn});
  lists->speakers->set({monitor, card, phones});
  EXPECT_EQ(media->state().speakers, phones);
  await(media->switchAudioOutputDevice(""));
  EXPECT_EQ(media->state().speakers, monitor);
  const auto isMissed = [&] {
    lists->speakers->set({});  // the real ones come back with each change of a device
    return deviceFailedProvider()->state().has_value();
  };
  EXPECT_TRUE(waitFor(isMissed));
  EXPECT_EQ(deviceFailedProvider()->state()->kind, speaker);
}

TEST_F(SoundServer, IsRestartedAndWhoWasHeardIsHeardAgain) {
  // Atomic, because the tap may be called from another thread than the one that resets and reads
  // it. It counts pieces with a sample above 1000.
  std::atomic<int> loud = 0;
  const auto tap =
      media->microphone.track()->tap([&](const media::Piece& piece) { loud += std::ranges::max(piece) > 1000; });
  // The tone lasts as long as this call. More than 20 loud pieces must come within 3 seconds, so
  // an answer of false takes the whole 3 seconds.
  const auto isHeard = [&] {
    const Tone tone("wire_a");
    loud = 0;
    return waitFor([&] { return loud > 20; }, 3s);
  };
  await(media->setMicrophoneEnabled(true));
  ASSERT_TRUE(isHeard());

  Desktop::restartSound();
  // The states are awaited in their order: off, pending, then on and no longer pending. Without
  // the first wait, the last could be met by the microphone from before the restart.
  ASSERT_TRUE(waitFor([&] { return !media->microphone.isOn(); }));
  EXPECT_TRUE(waitFor([&] { return media->state().microphonePending; }));
  EXPECT_TRUE(waitFor([&] { return media->microphone.isOn() && !media->state().microphonePending; }));
  EXPECT_TRUE(isHeard());
  // New devices are noticed again.
  const auto plug = Program("exec pactl load-module module-null-sink sink_name=later");
  const auto& speakers = deviceListsProvider()->speakers;
  // Exactly one, so a device that is listed twice after the restart fails as well.
  EXPECT_TRUE(waitFor([&] { return std::ranges::count(speakers->state(), "later", &Device::id) == 1; }));

  // Muted stays muted.
  await(media->setMicrophoneEnabled(false));
  Desktop::restartSound();
  // Nothing can be awaited where nothing should happen; this leaves time for a wrong return of the
  // microphone to show.
  letPass(4s);
  EXPECT_FALSE(media->microphone.isOn());
  EXPECT_FALSE(isHeard());
  await(media->setMicrophoneEnabled(true));
  EXPECT_TRUE(isHeard());
}

}  // namespace
}  // namespace app
