#include "config/env_config.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(EnvConfig, TakesAddressesOfItsOwnOverThoseOfTheBuild) {
  const auto before = EnvConfig::runtime;
  EnvConfig::runtime = {};
  const EnvConfig built = EnvConfig::fromDefines();
  EXPECT_TRUE(built.apiBaseUrl.ends_with("/api"));
  EXPECT_TRUE(built.wsBaseUrl.ends_with("/ws/meetings-native"));

  EnvConfig::runtime = {{"API_BASE_URL", "http://127.0.0.1:1/api"}, {"WS_BASE_URL", ""}};
  const EnvConfig own = EnvConfig::fromDefines();
  EXPECT_EQ(own.toString(), "EnvConfig(environment: prod, apiBaseUrl: http://127.0.0.1:1/api)");
  EXPECT_EQ(own.wsBaseUrl, built.wsBaseUrl);
  EnvConfig::runtime = before;
}

}  // namespace
}  // namespace app
