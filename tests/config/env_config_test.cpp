/*
 * Checks how addresses set at run time are laid over those of the build, and how a list of STUN
 * servers becomes addresses.
 */
#include "config/env_config.h"

#include <gtest/gtest.h>

#include "config/livekit_config.h"

namespace app {
namespace {

TEST(EnvConfig, TakesAddressesOfItsOwnOverThoseOfTheBuild) {
  // The settings are shared by the whole process, so they are put back at the end.
  const auto before = EnvConfig::runtime;
  EnvConfig::runtime = {};
  const EnvConfig built = EnvConfig::fromDefines();
  EXPECT_TRUE(built.apiBaseUrl.ends_with("/api"));
  EXPECT_TRUE(built.wsBaseUrl.ends_with("/ws/meetings-native"));

  // An empty value counts as none: the socket address stays that of the build.
  EnvConfig::runtime = {{"API_BASE_URL", "http://127.0.0.1:1/api"}, {"WS_BASE_URL", ""}};
  const EnvConfig own = EnvConfig::fromDefines();
  EXPECT_EQ(own.toString(), "EnvConfig(environment: prod, apiBaseUrl: http://127.0.0.1:1/api)");
  EXPECT_EQ(own.wsBaseUrl, built.wsBaseUrl);
  EnvConfig::runtime = before;
}

TEST(LiveKitConfig, MakesAddressesOfTheNamesOfStunServers) {
  EXPECT_TRUE(stunAddresses("").empty());
  // A missing port becomes 19302, and the comma at the end adds no entry.
  EXPECT_EQ(stunAddresses("one.example.org, two.example.org:3478,"),
            (std::vector<std::string>{"stun:one.example.org:19302", "stun:two.example.org:3478"}));
}

}  // namespace
}  // namespace app
