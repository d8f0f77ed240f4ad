// The user's microphone and speakers with a real sound server, also while it is restarted.
#include <gtest/gtest.h>

#include "media/desktop.h"
#include "providers/local_media_provider.h"
#include "support/await.h"
#include "support/memory_secrets.h"

using namespace std::chrono_literals;

namespace app {
namespace {

class SoundServer : public testing::Test {
 protected:
  void SetUp() override {
    Desktop::start();
    secrets = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
    micModeProvider()->set(MicMode::originalSound);  // a steady tone would pass for noise
    media = localMediaProvider();
    capturing = media->capture();
  }
  void TearDown() override {
    capturing = {};
    media.reset();
    releaseKept();
  }
  Subscription secrets, capturing;
  std::shared_ptr<LocalMedia> media;
};

TEST_F(SoundServer, PlaysOnTheChosenSpeakersAndOnTheDefaultOnesAgain) {
  const auto playsOn = [](const std::string& speakers) {
    return std::system(("pactl list short sinks | grep -q '" + speakers + ".*RUNNING'").c_str()) == 0;
  };
  const auto usual = media->state().speakers.value().id;
  const auto other = usual == "speaker_b" ? "speaker_a" : "speaker_b";
  EXPECT_TRUE(waitFor([&] { return playsOn(usual); }));
  EXPECT_TRUE(await(media->switchAudioOutputDevice(other)));
  EXPECT_TRUE(waitFor([&] { return playsOn(other) && !playsOn(usual); }));
  EXPECT_TRUE(await(media->switchAudioOutputDevice("")));
  EXPECT_TRUE(waitFor([&] { return playsOn(usual) && !playsOn(other); }));
}

TEST_F(SoundServer, IsRestartedAndWhoWasHeardIsHeardAgain) {
  std::atomic<int> loud = 0;
  const auto tap =
      media->microphone.track()->tap([&](const media::Piece& piece) { loud += std::ranges::max(piece) > 1000; });
  const auto isHeard = [&] {
    const auto tone = toneFor("wire_a");
    loud = 0;
    return waitFor([&] { return loud > 20; }, 3s);
  };
  await(media->setMicrophoneEnabled(true));
  ASSERT_TRUE(isHeard());

  Desktop::restartSound();
  ASSERT_TRUE(waitFor([&] { return !media->microphone.isOn(); }));
  EXPECT_TRUE(waitFor([&] { return media->state().microphonePending; }));
  EXPECT_TRUE(waitFor([&] { return media->microphone.isOn() && !media->state().microphonePending; }, 5s));
  EXPECT_TRUE(isHeard());
  // New devices are noticed again.
  const auto plug = Program("exec pactl load-module module-null-sink sink_name=later");
  const auto& speakers = deviceListsProvider()->speakers;
  EXPECT_TRUE(waitFor([&] { return std::ranges::count(speakers->state(), "later", &Device::id) == 1; }));

  // Muted stays muted.
  await(media->setMicrophoneEnabled(false));
  Desktop::restartSound();
  waitFor([] { return false; }, 4s);
  EXPECT_FALSE(media->microphone.isOn());
  EXPECT_FALSE(isHeard());
  await(media->setMicrophoneEnabled(true));
  EXPECT_TRUE(isHeard());
}

}  // namespace
}  // namespace app
