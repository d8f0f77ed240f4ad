#include "core/network/http_client.h"

#include "core/network/api_path.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

TEST(ApiPath, KeepsIdsInTheirPlaces) {
  EXPECT_EQ(ApiPath("/meetings/public/{}", std::string("a/../x?y#z%é")).text(),
            "/meetings/public/a%2F..%2Fx%3Fy%23z%25%C3%A9");
  EXPECT_EQ(ApiPath("/meetings/{}/chat/{}/pin", std::string("stand-up"), 7).text(),
            "/meetings/stand-up/chat/7/pin");
  for (const std::string wrong : {"", ".", ".."}) EXPECT_EQ(ApiPath("/users/{}", wrong).text(), "");
}

TEST(Http, SaysWhatTheServerSays) {
  PracticeServer server;
  Device device(server.api());
  const auto refusal = [&](ValueMap answer) {
    answer["call"] = "GET /public/config";
    server.act("rest/fail", answer);
    return await(device.client->get("/public/config")).error();
  };
  const auto invalid =
      refusal({{"status", 422}, {"message", "no"}, {"errors", ValueMap{{"a", "A"}, {"b", "B"}}}});
  EXPECT_EQ(invalid.message, "A\nB");
  EXPECT_EQ(invalid.status, 422);
  EXPECT_EQ(*invalid.fields.get<std::string>("message"), "no");
  EXPECT_EQ(refusal({{"message", "no"}, {"errors", ValueMap{}}}).message, "no");
  EXPECT_EQ(refusal({{"message", Value()}, {"error", "why"}}).message, "why");
  EXPECT_EQ(refusal({{"message", 5}, {"code", 7}}).message, "An error occurred");
  EXPECT_EQ(refusal({{"message", "no"}, {"code", "SOME_CODE"}}).code, "SOME_CODE");
  EXPECT_EQ(await(device.client->get({"/meetings/public/{}", std::string("..")})).error().status,
            404);
}

TEST(HttpLog, HidesEverySecret) {
  static std::string log;
  g_log_set_default_handler(
      [](const char*, GLogLevelFlags, const char* text, gpointer) { log += text; }, nullptr);
  {
    PracticeServer server;
    Device device(server.api(), true);
    device.signIn();
    await(device.session->refresh());
    const auto post = [&](const char* path, ValueMap body, ApiClient::Options options = {}) {
      await(device.client->post(path, std::move(body), std::move(options)));
    };
    post("/auth/verify-email", {{"email", "uma@example.org"}, {"code", "hush1"}});
    post("/sso/consume", {{"ticket", "hush2"}});
    post("/meetings/budget/livekit/token", {{"meetingPassword", "hush3"}}, {.chatToken = "hush4"});
    await(device.auth.changePassword({.currentPassword = "practice", .newPassword = "hush5"}));
    await(device.auth.isResetTokenValid("hush6"));
    post("/meetings", {{"title", std::string(2500, 'x')}, {"dialInPin", "hush7"}});
    for (const auto& [key, secret] : device.secrets->entries) {
      if (key != "user_data") EXPECT_FALSE(log.contains(secret)) << key;
    }
    Device(server.api()).signIn("ben");
  }
  g_log_set_default_handler(g_log_default_handler, nullptr);
  EXPECT_FALSE(log.contains("hush"));
  EXPECT_FALSE(log.contains("\"practice\""));
  EXPECT_TRUE(log.contains("Authorization: <redacted>"));
  EXPECT_TRUE(log.contains("X-Chat-Token: <redacted>"));
  EXPECT_TRUE(log.contains("...<truncated "));
  EXPECT_FALSE(log.contains("username: ben")) << "logged with the flag off";
}

}  // namespace
}  // namespace app
