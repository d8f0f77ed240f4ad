// A session that ends without the user asking for it.
#include "data/repositories/auth_repository.h"
#include "services/realtime/websocket_notifier.h"
#include "sign_in/client.h"

namespace app {
namespace {

// Signs sam in before each test, then disturbs the session from the server, from a second client
// or through the secret store. Depending on the cause, the user has to see "Signed out", land
// quietly on the login page, or notice nothing.
class SessionEnd : public SignInTest {
 protected:
  void SetUp() override {
    server().act("account", {{"username", "sam"}});
    signIn("sam");
    ASSERT_TRUE(reaches("/home"));
    // A test that waits for the connection to drop would otherwise go on at once, because there
    // was none yet.
    ASSERT_TRUE(waitFor([] { return webSocketNotifierProvider()->state().isConnected(); }));
  }
};

TEST_F(SessionEnd, ComesAtOnceWhenThePasswordIsChangedElsewhere) {
  // A second client within the same process. It has its own Session and secrets, so it shares no
  // sign-in with the window.
  const auto http = std::make_shared<HttpClient>();
  const auto session = std::make_shared<Session>(http, std::make_shared<MemorySecrets>());
  AuthRepository other(std::make_shared<ApiClient>(http, session), session);
  ASSERT_TRUE(await(other.login("sam", "practice")));
  // The new password equals the old one: the change alone has to end the other sessions.
  ASSERT_TRUE(await(other.changePassword({.currentPassword = "practice", .newPassword = "practice"})));
  ASSERT_TRUE(reads("Signed out"));
  driver::press(window, GDK_KEY_Escape);
  EXPECT_FALSE(waitFor([&] { return !find("session-ended-ok"); }, std::chrono::milliseconds(50)));
  click("session-ended-ok");
  EXPECT_TRUE(reaches("/login"));
  // Whoever changed the password stays signed in.
  EXPECT_TRUE(await(other.getUserProfile()));
}

TEST_F(SessionEnd, IsFoundOutAlsoByWhoWasAwayWhenItCame) {
  server().act("realtime/drop", {{"user", "sam"}, {"seconds", 0.5}});
  ASSERT_TRUE(waitFor([] { return !webSocketNotifierProvider()->state().isConnected(); }));
  // Revoked while the connection is down, so the client has to find out once it is back.
  server().act("revoke", {{"user", "sam"}});
  EXPECT_TRUE(reads("Signed out"));
}

TEST_F(SessionEnd, LastsAlsoIfTheSecretStoreFailsMeanwhile) {
  secrets->broken = true;
  ASSERT_TRUE(
      await(authNotifierProvider()->changePassword({.currentPassword = "practice", .newPassword = "practice"})));
  EXPECT_TRUE(await(authNotifierProvider()->refreshUserProfile())) << "the new password took the session away";
  // Signed out while the store fails: whatever is left in it must not sign sam in after the
  // restart.
  signOut();
  secrets->broken = false;
  restart();
  EXPECT_TRUE(reaches("/login"));
  signIn("sam");
  ASSERT_TRUE(reaches("/home"));
  restart();
  EXPECT_TRUE(reaches("/home"));

  // A user who cannot be read is nobody's guest. The start above still asks for them, and stores the answer.
  EXPECT_TRUE(await(authNotifierProvider()->refreshUserProfile()));
  stop();
  // Lets work under way finish first, as a late answer could overwrite the entry set below.
  driver::settle();
  secrets->entries["user_data"] = "[]";
  start();
  ASSERT_TRUE(reaches("/login"));
  // It is not just the page that changed: requests no longer carry a valid session either.
  EXPECT_EQ(await(apiClientProvider()->get("/users/profile")).error().status, 401);
}

TEST_F(SessionEnd, DoesNotComeFromOnesOwnNewPassword) {
  ASSERT_TRUE(
      await(authNotifierProvider()->changePassword({.currentPassword = "practice", .newPassword = "practice"})));
  ASSERT_TRUE(await(authNotifierProvider()->refreshUserProfile()));
  EXPECT_FALSE(find("session-ended-ok"));
}

TEST_F(SessionEnd, IsQuietWhenItCannotBeRenewed) {
  // A token of 0 seconds has run out on arrival, so the next request needs a new one. Renewal may
  // only start to fail after refresh() has fetched this token.
  server().act("token-seconds", {{"seconds", 0}});
  ASSERT_TRUE(await(sessionProvider()->refresh()));
  server().act("token-seconds", {{"seconds", 900}});
  server().act("rest/fail", {{"call", "POST /auth/refresh"}, {"status", 401}});
  EXPECT_FALSE(await(authNotifierProvider()->refreshUserProfile()));
  EXPECT_TRUE(reaches("/login"));
  EXPECT_FALSE(find("session-ended-ok"));
}

TEST_F(SessionEnd, DoesNotComeFromAFailedChange) {
  server().act("rest/fail", {{"call", "PUT /users/profile"}, {"status", 500}});
  EXPECT_FALSE(await(authNotifierProvider()->updateUserProfile("Sam", "")));
  // A server error, here 500, fails the change but must leave the user signed in.
  EXPECT_TRUE(authNotifierProvider()->state().user());
}

TEST_F(SessionEnd, NewNamesFromElsewhereShowHere) {
  // The test asks for no profile afterwards, so the new name has to arrive by itself.
  server().act("rename", {{"user", "sam"}, {"firstName", "Samira"}});
  EXPECT_TRUE(waitFor([] { return authNotifierProvider()->state().user()->firstName == "Samira"; }));
}

}  // namespace
}  // namespace app
