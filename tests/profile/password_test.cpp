/*
 * Drives the forms for a first password and for a changed one through the client's own widgets.
 * fillIn types both password fields and submits at once, so a user name or current password has to
 * be typed before it.
 */
#include "profile/profile_test.h"

namespace app {
namespace {

class PasswordTest : public ProfileTest {
 protected:
  void fillIn(const std::string& password, const std::string& again) {
    type("password", password);
    type("confirmation", again);
    click("submit");
  }
};

TEST_F(PasswordTest, WhoComesFromAPortalSetsTheirFirstOne) {
  ASSERT_TRUE(signInByLink("petra"));
  openAt("/home");
  ASSERT_TRUE(reads("Set Password"));
  EXPECT_TRUE(find("logout"));
  EXPECT_FALSE(find("back"));
  appRouterProvider()->go("/home");
  driver::settle();
  ASSERT_TRUE(find("username"));

  type("username", "pe");
  fillIn("a new one", "a new won");
  EXPECT_TRUE(reads("Username must be at least 3 characters"));
  EXPECT_TRUE(reads("Passwords do not match"));
  keep("set-password");

  // The spaces are typed on purpose: the login as plain "petra" below shows that they don't become
  // part of the name.
  type("username", " petra ");
  fillIn("a new one", "a new one");
  EXPECT_TRUE(reads("Password set successfully"));
  EXPECT_TRUE(reaches("/home"));
  restart();
  EXPECT_TRUE(reaches("/home"));
  await(authNotifierProvider()->logout());
  await(authNotifierProvider()->login("petra", "a new one"));
  EXPECT_TRUE(authNotifierProvider()->state().user());
}

TEST_F(PasswordTest, WhoMustSetOneCanSignOutInstead) {
  ASSERT_TRUE(signInByLink("petra"));
  openAt("/home");
  click("logout");
  EXPECT_TRUE(reaches("/login"));
}

TEST_F(PasswordTest, AChangedOneIsRememberedInPlaceOfTheOld) {
  await(authNotifierProvider()->login("anna", "practice", true));
  openAt("/home");
  click("profile-menu");
  clickText("Change Password");
  type("current", "wrong one");
  fillIn("something new", "something new");
  EXPECT_TRUE(reads("*password*"));
  ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(find("submit")); }));
  keep("change-password");

  // Only the current password is typed anew. The click relies on the form having kept the two new
  // ones after the refusal.
  type("current", "practice");
  click("submit");
  EXPECT_TRUE(reads("Password changed successfully"));
  EXPECT_TRUE(gone("current"));
  // The saved sign-in has to follow the change, or it would still hold "practice".
  EXPECT_EQ(await(storageServiceProvider()->getSavedLoginPassword()), "something new");
}

}  // namespace
}  // namespace app
