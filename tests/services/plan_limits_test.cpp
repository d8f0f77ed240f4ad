// What the client offers, as the practice server changes the plan.
#include "providers/plan_limits_provider.h"

#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

// Follows one client from guest to user, to guest and to another user. What is allowed is read
// from the small providers, which must change along with the plan.
TEST(PlanLimits, FollowTheUserAndDenyOnlyWhatTheServiceDenies) {
  PracticeServer server;
  const auto http = httpClientProvider.replace(
      [&] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server.api(), .log = false}); });
  const auto secrets = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
  releaseKept();  // whatever earlier tests have left talks to another server
  const auto plan = planLimitsProvider();
  const auto canRecord = canRecordProvider(), keepsBackground = planKeepsSavedBackgroundProvider(),
             allowsCoHosts = planAllowsCoHostProvider();
  const auto signIn = [&](const char* name) {
    await(authNotifierProvider()->login(name, "practice"));
    // Until the new user's plan has come, recording is not offered but a saved background is kept,
    // so that it isn't thrown away for a plan still unknown.
    EXPECT_TRUE(plan->state().loading);
    EXPECT_FALSE(canRecord->state());
    EXPECT_TRUE(keepsBackground->state());
    EXPECT_TRUE(waitFor([&] { return !plan->state().loading; }));
  };
  EXPECT_TRUE(canRecord->state());  // a guest

  server.act("feature", {{"feature", "cloud_recording"}, {"on", false}});
  // Set before signing in, so that the first answer about the plan already contains both.
  server.act("limit", {{"metricKey", "meeting.cohosts.max"}, {"limit", 0}});
  signIn("anna");
  EXPECT_FALSE(canRecord->state() || allowsCoHosts->state());
  EXPECT_TRUE(planAllowsDialInProvider()->state());
  EXPECT_EQ(plan->state().value->limit("meeting.participants.max"), 100);

  server.act("feature", {{"feature", "cloud_recording"}});
  // The client is told to ask again; the change on the server is not expected to show by itself.
  plan->load();
  EXPECT_TRUE(waitFor([&] { return canRecord->state(); }));

  await(authNotifierProvider()->logout());
  // The limit of zero belonged to anna and must not outlast her session.
  EXPECT_TRUE(allowsCoHosts->state());
  // Loading has to end after a failure too, or the last wait in signIn would fail.
  server.act("rest/fail", {{"call", "GET /entitlements"}});
  signIn("ben");
  EXPECT_TRUE(allowsCoHosts->state());  // the service itself will refuse
  releaseKept();
}

}  // namespace
}  // namespace app
