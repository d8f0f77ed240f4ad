// The user's devices while the sound server is restarted, as an update of the system does it.
#include <gtest/gtest.h>

#include "media/desktop.h"
#include "providers/local_media_provider.h"
#include "support/await.h"
#include "support/memory_secrets.h"

using namespace std::chrono_literals;

namespace app {
namespace {

TEST(SoundServer, IsRestartedAndWhoWasHeardIsHeardAgain) {
  Desktop::start();
  const auto secrets =
      secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
  micModeProvider()->set(MicMode::originalSound);  // a steady tone would pass for noise
  const auto media = localMediaProvider();
  const auto capturing = media->capture();
  std::atomic<int> loud = 0;
  const auto tap = media->microphone.track()->tap(
      [&](const media::Piece& piece) { loud += std::ranges::max(piece) > 1000; });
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
  EXPECT_TRUE(
      waitFor([&] { return media->microphone.isOn() && !media->state().microphonePending; }, 5s));
  EXPECT_TRUE(isHeard());
  // New devices are noticed again.
  const auto plug = Program("exec pactl load-module module-null-sink sink_name=later");
  const auto& speakers = deviceListsProvider()->speakers;
  EXPECT_TRUE(
      waitFor([&] { return std::ranges::count(speakers->state(), "later", &Device::id) == 1; }));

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
