/*
 * Checks that a token prewarmed for a meeting serves the next fetch, and that one prewarmed before
 * eight simulated hours asleep is asked for again: 1 + 1 + 1 = 3 requests.
 */
#include "services/livekit_service.h"

#include "providers/signed_in.h"
#include "support/clocks.h"

namespace app {
namespace {

using EarlyToken = SignedIn;

TEST_F(EarlyToken, IsTooOldAfterANightInStandby) {
  const auto asked = [&] { return server.count("POST /meetings/{m}/livekit/token"); };
  const auto service = liveKitServiceProvider();
  service->prewarm({.meetingUuid = "stand-up"});
  await(service->fetchToken({.meetingUuid = "stand-up"}));
  EXPECT_EQ(asked(), 1u);
  service->prewarm({.meetingUuid = "stand-up"});
  timeAsleep = 8 * 3600;
  await(service->fetchToken({.meetingUuid = "stand-up"}));
  timeAsleep = 0;
  EXPECT_EQ(asked(), 3u);
}

}  // namespace
}  // namespace app
