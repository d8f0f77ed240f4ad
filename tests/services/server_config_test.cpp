/*
 * Checks how a published configuration is read when values have odd types or spaces, and that the
 * last one known is still there when the server can't be reached.
 */
#include "providers/server_config_provider.h"

#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

TEST(ServerConfig, ReadsWhatIsPublished) {
  // Text is accepted for a switch, whatever its case. Numbers are trimmed, and entries that are
  // empty or not text are dropped.
  const auto config =
      ServerConfig::of(ValueMap{{"googleAuthEnabled", "TRUE"}, {"dialInNumbers", ValueList{" +49 30 1 ", "", 42}}});
  EXPECT_TRUE(config.googleAuthEnabled);
  EXPECT_EQ(config.dialInNumbers, std::vector<std::string>{"+49 30 1"});
  const ValueMap platforms{{"linux", ValueMap{{"latestVersion", "  "}, {"downloadUrl", " https://a.example "}}},
                           {"windows", "1.2"}};
  const auto updates = ServerConfig::of(ValueMap{{"appUpdate", platforms}}).updates;
  // A version of nothing but spaces counts as none.
  EXPECT_EQ(updates.at("linux"), AppUpdatePolicy{.downloadUrl = "https://a.example"});
  EXPECT_EQ(updates.at("windows"), AppUpdatePolicy());
  EXPECT_EQ(ServerConfig::of(ValueMap{{"googleAuthEnabled", 1}, {"dialInNumbers", "x"}}), ServerConfig());
}

TEST(ServerConfig, LastsWithoutAConnection) {
  auto api = std::make_unique<PracticeServer>();
  std::string address = api->api();
  const auto client = apiClientProvider.replace([&] { return Device(address).client; });

  const auto published = [] { return !serverConfigProvider()->state().dialInNumbers.empty(); };
  EXPECT_TRUE(waitFor(published));
  // Forgets what is in memory. The next state starts empty and, with the server gone, can be
  // filled only from what was stored.
  releaseKept();
  api.reset();
  EXPECT_FALSE(published());
  EXPECT_TRUE(waitFor(published));
  releaseKept();
}

}  // namespace
}  // namespace app
