// What holds between this client and a server that checks like a real one.
#include "core/utils/server_time.h"
#include "data/repositories/auth_repository.h"
#include "support/clocks.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// The server is one for the whole suite, and its request counts and settings carry over from test
// to test. That is why tests read a count first and compare the difference, and why a changed
// token lifetime has to be put back.
class SessionTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { server = std::make_unique<PracticeServer>(); }
  static void TearDownTestSuite() { server.reset(); }
  void SetUp() override { releaseKept(); }  // another test may have been signed out by its server
  void TearDown() override {
    // Tests set lifetimes of 0, 1 or 20 seconds. Putting back 900 here rather than at a test's end
    // also covers a test that stops early at a failed ASSERT.
    server->act("token-seconds", {{"seconds", 900}});
    releaseKept();
  }
  static inline std::unique_ptr<PracticeServer> server;
};

/// The outcomes of this many calls made at once: the status of a refusal, or 200.
std::vector<int> callAtOnce(Device& device, int times) {
  // All calls are started before the first is awaited, so that they are under way together.
  // Awaiting inside the first loop would make them run one by one, and the tests would no longer
  // show that a burst shares one refresh.
  std::vector<Future<Result<Value>>> calls;
  for (int i = 0; i < times; ++i) calls.push_back(start(device.client->get("/users/profile")));
  std::vector<int> outcomes;
  for (const auto& call : calls) {
    const auto reply = await(call);
    outcomes.push_back(reply ? 200 : reply.error().status);
  }
  return outcomes;
}
// As long as the bursts of callAtOnce(device, 20). The vectors are compared whole, so another
// burst size needs another constant.
const std::vector<int> kAllAnswered(20, 200);

TEST_F(SessionTest, RenewsAnExpiredTokenOnceForAllCalls) {
  Device device(server->api());
  // The token got at sign-in is over at once. The lifetime has to go up again before the calls, or
  // the renewed token would be over as well and the count could exceed one.
  server->act("token-seconds", {{"seconds", 0}});
  device.signIn();
  server->act("token-seconds", {{"seconds", 900}});
  const auto refreshes = server->count("POST /auth/refresh");
  EXPECT_EQ(callAtOnce(device, 20), kAllAnswered);
  EXPECT_EQ(server->count("POST /auth/refresh"), refreshes + 1);
  EXPECT_EQ(await(device.auth.getCachedUser())->username, "anna");
}

TEST_F(SessionTest, RenewsOnceWhenTheServerRefusesAllCalls) {
  Device device(server->api());
  server->act("token-seconds", {{"seconds", 20}});
  device.signIn();
  // Comes after the sign-in, so that it hits a token which by its 20 seconds still looks good to
  // the device. The calls go out with it, and the renewal has to follow from the refusals.
  server->act("expire-tokens");
  const auto refreshes = server->count("POST /auth/refresh");
  EXPECT_EQ(callAtOnce(device, 20), kAllAnswered);
  EXPECT_EQ(server->count("POST /auth/refresh"), refreshes + 1);
  // A refusal that a renewal has cured must not be announced as the end of the session.
  EXPECT_FALSE(sessionExpiredProvider()->state());
}

TEST_F(SessionTest, RenewsOnceForEachBurstOfCallsByTheServersClock) {
  Device device(server->api());
  device.signIn();
  const auto refreshes = server->count("POST /auth/refresh");
  // With the server thought to be 3600 seconds ahead, a token of 900 seconds looks over even when
  // it is fresh. Each burst then needs a renewal, but one for its 20 calls: the count grows by 1
  // after the first burst and by 2 after the second.
  updateServerClockOffset(std::chrono::system_clock::now() + 1h);  // this one's is slow: no token lasts
  for (int burst = 1; burst <= 2; ++burst) {
    EXPECT_EQ(callAtOnce(device, 20), kAllAnswered);
    EXPECT_EQ(server->count("POST /auth/refresh"), refreshes + burst);
  }
  // The offset doesn't belong to the device and would outlast it, so later tests would judge their
  // tokens wrongly.
  updateServerClockOffset(std::chrono::system_clock::now());
}

TEST_F(SessionTest, DoesNotMindWhenTheClockIsSet) {
  Device device(server->api());
  device.signIn();
  updateServerClockOffset(std::chrono::system_clock::now());
  // The jump comes after the sign-in and after the offset was taken. Reckoning with the changed
  // clock alone would make the good token look old, and the unchanged refresh count shows that
  // this doesn't happen.
  clockAhead = 3600;
  const auto refreshes = server->count("POST /auth/refresh");
  EXPECT_EQ(callAtOnce(device, 20), kAllAnswered);
  EXPECT_EQ(server->count("POST /auth/refresh"), refreshes);
  clockAhead = 0;
}

TEST_F(SessionTest, RenewsAlsoWhenTheComputersClocksHaveStoodStill) {
  Device device(server->api());
  server->act("token-seconds", {{"seconds", 1}});
  device.signIn();
  server->act("token-seconds", {{"seconds", 900}});
  // The client now takes the server to be an hour behind, so the token of one second looks good
  // for long after it is over. After the two seconds below the server refuses it, and the 20
  // refusals must lead to a single refresh.
  updateServerClockOffset(std::chrono::system_clock::now() - 1h);  // as after a virtual machine was paused
  letPass(2s);
  const auto refreshes = server->count("POST /auth/refresh");
  EXPECT_EQ(callAtOnce(device, 20), kAllAnswered);
  EXPECT_EQ(server->count("POST /auth/refresh"), refreshes + 1);
  updateServerClockOffset(std::chrono::system_clock::now());
}

TEST_F(SessionTest, SurvivesAServerInTroubleButNotARefusal) {
  Device device(server->api());
  // A token that is over at once makes the next call go through a refresh, which is where the two
  // failures below are placed.
  server->act("token-seconds", {{"seconds", 0}});
  device.signIn();
  int told = 0;
  // Adding the bool counts the times the state became true; a change to false adds 0.
  const auto listening = sessionExpiredProvider()->listen([&](bool expired) { told += expired; });

  server->act("rest/fail", {{"call", "POST /auth/refresh"}, {"status", 500}});
  const auto trouble = await(device.client->get("/users/profile"));
  EXPECT_EQ(trouble.error().status, 500);
  // A 500 says nothing about the refresh token, so the stored session must stay for a later
  // attempt.
  EXPECT_EQ(device.secrets->entries.size(), 3u);

  server->act("rest/fail", {{"call", "POST /auth/refresh"}, {"status", 401}});
  for (const int status : callAtOnce(device, 5)) EXPECT_NE(status, 200);
  // Five calls fail together, but the end of the session is told once.
  EXPECT_EQ(told, 1);
  // Waited for, as the entries may be deleted a little after the calls have been answered.
  EXPECT_TRUE(waitFor([&] { return device.secrets->entries.empty(); }));
  EXPECT_EQ(await(device.client->get("/users/profile")).error().status, 401);  // as a guest
}

TEST_F(SessionTest, TellsWhyItWasEnded) {
  struct Case {
    const char* code;
    SessionEndedReason reason;
  };
  for (const auto& [code, reason] : {Case{"SESSION_REVOKED", SessionEndedReason::passwordChanged},
                                     Case{"TOKEN_UNUSABLE", SessionEndedReason::tokenUnusable},
                                     Case{"ACCOUNT_DISABLED", SessionEndedReason::accountDisabled}}) {
    Device device(server->api());
    device.signIn();
    // The provider is shared by the cases. A true left by the case before would satisfy the check
    // below without anything having happened.
    sessionRevokedProvider()->set(false);
    server->act("rest/fail", {{"call", "GET /users/profile"}, {"status", 401}, {"code", code}});
    EXPECT_EQ(await(device.client->get("/users/profile")).error().code, code);
    EXPECT_TRUE(sessionRevokedProvider()->state());
    EXPECT_EQ(sessionEndedReasonProvider()->state(), reason);
    EXPECT_EQ(await(device.auth.getCachedUser()), std::nullopt);
  }
}

TEST_F(SessionTest, IgnoresTheRevocationOfItsOwnPasswordChange) {
  Device device(server->api());
  device.signIn();
  // Has to be set before the refusal arrives. The caller still gets the error, but it isn't
  // announced as a revocation, and the next call shows that the session goes on.
  ownSessionEndsProvider()->set(true);
  server->act("rest/fail", {{"call", "GET /users/profile"}, {"status", 401}, {"code", "SESSION_REVOKED"}});
  EXPECT_FALSE(await(device.client->get("/users/profile")));
  EXPECT_FALSE(sessionRevokedProvider()->state());
  EXPECT_TRUE(await(device.client->get("/users/profile")));
}

TEST_F(SessionTest, LateAnswersOfAnEarlierSessionChangeNothing) {
  Device device(server->api());
  device.signIn("anna");
  // Holds the answers back so that both calls are still open when Anna signs out. Her refusal then
  // arrives in a time that is no longer hers; applied to the current session, it would sign Ben
  // out.
  server->act("rest/silence", {{"seconds", 0.2}});
  server->act("rest/fail", {{"call", "GET /users/profile"}, {"status", 401}, {"code", "SESSION_REVOKED"}});
  const auto refused = start(device.client->get("/users/profile"));
  const auto late = start(device.auth.getUserProfile());
  ASSERT_TRUE(await(device.auth.logout()));
  device.signIn("ben");
  // The caller gets the client's own code instead of SESSION_REVOKED, which the server gave.
  EXPECT_EQ(await(refused).error().code, "session_over");
  EXPECT_EQ(await(late).error().code, "session_over");
  EXPECT_FALSE(sessionRevokedProvider()->state());
  EXPECT_EQ(await(device.auth.getCachedUser())->username, "ben");
}

TEST_F(SessionTest, ARefreshThatEndsAfterSignOutStoresNothing) {
  Device device(server->api());
  server->act("token-seconds", {{"seconds", 0}});
  device.signIn();
  // Keeps the refresh under way past the sign-out. Tokens stored by its late answer would bring
  // back a session that the user has ended.
  server->act("rest/silence", {{"seconds", 0.2}});
  const auto late = start(device.client->get("/users/profile"));
  ASSERT_TRUE(await(device.auth.logout()));
  EXPECT_EQ(await(late).error().code, "session_over");
  EXPECT_TRUE(device.secrets->entries.empty());
}

TEST_F(SessionTest, SurvivesARestart) {
  Device before(server->api());
  before.signIn();
  Device after(server->api());
  // Each device has a store of its own, so copying the entries plays the part of a store that
  // outlives the program. Nobody signs in on the second device.
  after.secrets->entries = before.secrets->entries;
  EXPECT_EQ(await(after.auth.getCachedUser())->username, "anna");
  EXPECT_TRUE(await(after.auth.getUserProfile()));
}

/// Runs a program that does this to the session of the last time, and is closed at once.
void runBriefly(const std::string& api, void (*act)(Session&)) {
  // Waits for the user first, so that the stored session is loaded before anything is done to it.
  // Both objects leave scope right after act, so work that act has merely started must keep alive
  // what it needs.
  const auto run = [&] {
    const auto http = std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = api});
    const auto session = std::make_shared<Session>(http);
    await(session->user());
    act(*session);
  };
  GApplication* program = g_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
  g_application_set_default(program);  // one that another test has left would be kept running in its place
  // The plus turns the lambda into a plain function pointer, as a C callback needs. It can't
  // capture, so the function to run comes in through the data pointer.
  const auto activate = +[](GApplication*, gpointer run) {
    (*static_cast<const std::function<void()>*>(run))();
    releaseKept();
  };
  // Passed on by address, so it must live until g_application_run has returned.
  const std::function<void()> once = run;
  g_signal_connect(program, "activate", G_CALLBACK(activate), gpointer(&once));
  // Returns once nothing holds the application any more. A write that didn't hold it would be cut
  // off here, and the next run would find the old tokens.
  EXPECT_EQ(g_application_run(program, 0, nullptr), 0);
  g_object_unref(program);
}

TEST_F(SessionTest, IsStoredAlsoWhenTheProgramIsClosedAtOnce) {
  const auto api = server->api();
  const auto http = std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = api});
  const auto session = std::make_shared<Session>(http);
  ASSERT_TRUE(await(AuthRepository(std::make_shared<ApiClient>(http, session), session).login("anna", "practice")));
  // Each round depends on the token that the round before has stored. If one were lost, a later
  // refresh would offer a used token and the last one below would fail.
  for (int start = 0; start < 3; ++start) {  // the server takes each refresh token once
    runBriefly(api, [](Session& session) { std::ignore = app::start(session.refresh()); });
  }
  const auto last = await(std::make_shared<Session>(http)->refresh());
  EXPECT_TRUE(last) << last.error().message;
  runBriefly(api, [](Session& session) { std::ignore = app::start(session.end()); });
  for (const char* key : {"access_token", "refresh_token", "user_data"}) {
    EXPECT_EQ(await(secretStoreProvider()->read(key)), std::nullopt) << key;
  }
}

TEST_F(SessionTest, RefusesASignInThatCannotBeKept) {
  Device device(server->api());
  device.secrets->broken = true;
  EXPECT_EQ(await(device.auth.login("anna", "practice")).error().message,
            "Login succeeded but session could not be saved on this device.");
  // Mended before reading, so that an empty answer means that nothing was kept and not that the
  // store couldn't be read.
  device.secrets->broken = false;
  EXPECT_EQ(await(device.auth.getCachedUser()), std::nullopt);
}

TEST_F(SessionTest, SaysWhatWentWrongOnTheWay) {
  EXPECT_EQ(await(Device("http://127.0.0.1:9").auth.login("anna", "practice")).error().message,
            "No internet connection");
  server->act("rest/silence", {{"seconds", 3}});
  // The device waits 500 ms against 3 seconds of silence, so its own limit ends the call first.
  EXPECT_EQ(await(Device(server->api(), false, std::chrono::milliseconds(500)).auth.login("anna", "practice"))
                .error()
                .message,
            "Connection timeout. Please check your internet connection.");
}

}  // namespace
}  // namespace app
