/*
 * Drives the router without any window and reads its location and stack. The session decides which
 * pages may be reached, and changing it moves the router by itself, so such moves are waited for
 * while direct calls are checked at once. Branches remember their page, and a room can hold
 * navigation back until its handler has answered. The providers are shared state, released after
 * each test.
 */
#include "providers/app_router.h"

#include <gtest/gtest.h>

#include "support/await.h"

namespace app {
namespace {

class Router : public testing::Test {
 protected:
  ~Router() override { releaseKept(); }
  bool reaches(const std::string& location) {
    return waitFor([&] { return router->location() == location; });
  }
  void signIn(UserModel user = {}) { auth->set({AuthState::Authenticated{std::move(user)}}); }

  std::shared_ptr<AuthNotifier> auth = authNotifierProvider();
  std::shared_ptr<AppRouter> router = appRouterProvider();
};

TEST_F(Router, FollowsTheSession) {
  auth->set({AuthState::Loading{}});
  router->go("/home");
  // While the session is loading, every wish is held at the splash.
  EXPECT_EQ(router->location(), "/");
  signIn();
  router->go("/home");
  router->push("/profile/edit");
  EXPECT_EQ(router->location(), "/profile/edit");
  auth->set({AuthState::Unauthenticated{}});
  EXPECT_TRUE(reaches("/login"));
  // Signing out must also clear the stack, or going back would show a page of the former session.
  EXPECT_FALSE(router->canPop());
  signIn();
  EXPECT_TRUE(reaches("/home"));
  router->go("/nowhere");
  EXPECT_EQ(router->location(), "/home");
}

TEST_F(Router, LetsTheSignInPageGoElsewhere) {
  auth->set({AuthState::Unauthenticated{}});
  router->go("/login");
  std::vector<std::string> visited;
  const auto visits = router->listen([&](const Navigation& pages) { visited.push_back(pages.location()); });
  signIn();
  router->go("/join/42");
  // Signing in would lead to /home by itself. The page goes elsewhere at once, so just one visit
  // may be reported, with no detour between.
  EXPECT_FALSE(waitFor([&] { return visited.size() > 1; }, std::chrono::milliseconds(50)));
  EXPECT_EQ(router->location(), "/join/42");
}

TEST_F(Router, BranchesKeepTheirPage) {
  signIn();
  router->go("/settings?tab=security");
  // The id tells a page that was kept from a new one at the same location.
  const int settings = router->state().top().id;
  router->goBranch(Branch::meetings);
  router->push("/meetings/42");
  router->pop();
  EXPECT_EQ(router->location(), "/meetings");
  router->goBranch(Branch::settings);
  EXPECT_EQ(router->state().top().id, settings);
  router->goBranch(Branch::settings);  // once more: back to its start
  EXPECT_EQ(router->location(), "/settings");
  router->go("/room/1");  // leaves the shell, and with it what the branches showed
  router->go("/home");
  router->goBranch(Branch::meetings);
  EXPECT_EQ(router->location(), "/meetings");
}

TEST_F(Router, APageOpensOnceAndStaysAsItWas) {
  signIn();
  router->go("/home");
  router->push("/meetings/42");
  const int id = router->state().top().id;
  router->push("/meetings/42");
  // The branch's own page is not counted in the stack, and pushing the page that is already on top
  // adds nothing.
  EXPECT_EQ(router->state().stack.size(), 1u);
  router->push("/meetings/42/chat", "Weekly");
  EXPECT_EQ(*router->state().top().extra.as<std::string>(), "Weekly");
  router->pop();
  EXPECT_EQ(router->state().top().id, id);
}

TEST_F(Router, AsksTheMeetingBeforeLeavingIt) {
  signIn();
  router->go("/meetings/42");
  // Pages one merely passes through must not become the place to return to after the meeting, so
  // /meetings/42 is still the origin below.
  for (const char* passing :
       {"/sso?ticket=t", "/reset-password?token=t", "/accept-invite?token=t", "/guest-join", "/meetings/create"}) {
    router->push(passing);
  }
  router->go("/room/42");
  EXPECT_EQ(meetingOriginProvider()->state(), "/meetings/42");

  std::string asked;
  // Holds the handler's answer back, so that the test can look at the router while the question is
  // open.
  Completer<bool> answer;
  const auto handler = roomExitCoordinatorProvider()->handle([&](std::string next) -> Task<bool> {
    asked = next;
    co_return co_await answer.future();
  });
  router->go("/join/7?pwd=YWJj");
  EXPECT_EQ(asked, "/join/7?pwd=YWJj");
  EXPECT_EQ(router->location(), "/room/42");
  answer.complete(false);
  EXPECT_FALSE(waitFor([&] { return router->location() != "/room/42"; }, std::chrono::milliseconds(50)));

  // A completer answers once, so the second question needs a new one. The handler refers to the
  // variable and finds it there.
  answer = {};
  router->go("/home");
  answer.complete(true);
  EXPECT_TRUE(waitFor([&] { return router->location() == "/home"; }));

  // Whoever has just left a meeting is not taken straight back into its room, but to the lobby,
  // marked as rejoining.
  roomReentryGuardProvider()->markLeft("42");
  router->go("/room/42");
  EXPECT_EQ(router->location(), "/join/42?rejoin=1");
}

TEST(GuardState, ComesFromTheSession) {
  EXPECT_TRUE(guardStateOf({AuthState::Initial{}}).loading);
  EXPECT_FALSE(guardStateOf({AuthState::Error{"x"}}).loading);
  // Somebody who came through the portal must set a password only while signing in by password is
  // not enabled. The second user leaves that at its default.
  const UserModel provisioned{.passwordLoginEnabled = false, .provisionedVia = "PORTAL_SSO"};
  EXPECT_TRUE(guardStateOf({AuthState::Authenticated{provisioned}}).mustSetPassword);
  const UserModel own{.provisionedVia = "PORTAL_SSO", .role = "OWNER"};
  const GuardState owner = guardStateOf({AuthState::Authenticated{own}});
  EXPECT_FALSE(owner.mustSetPassword);
  EXPECT_TRUE(owner.administrator);
}

}  // namespace
}  // namespace app
