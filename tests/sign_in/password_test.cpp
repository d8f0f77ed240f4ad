// Signing in with a password, and staying signed in.
#include <fstream>

#include "sign_in/client.h"
#include "support/keyring.h"
#include "toolkit/widgets/find.h"

namespace app {
namespace {

using PasswordSignIn = SignInTest;

// Drives the sign-in page through its named widgets and checks what can be read there, where the
// router goes and what is stored. The tests share the server, the window and the `secrets` of
// their fixture, and change them before the step that is to notice. Those about remembering or
// storing use restart(), so that the client has to work from what it kept.
TEST_F(PasswordSignIn, SaysWhatIsWrongAndKeepsWhatWasTyped) {
  click("submit");
  EXPECT_TRUE(reads("Please enter your username or email"));
  EXPECT_TRUE(reads("Please enter your password"));
  signIn("anna", "wrong");
  ASSERT_TRUE(sees("error"));
  EXPECT_STREQ(gtk_label_get_text(GTK_LABEL(find("error"))), "Invalid username or password");
  EXPECT_EQ(valueOf("name"), "anna");
  EXPECT_EQ(valueOf("password"), "wrong");

  loseServer();
  click("submit");
  EXPECT_TRUE(reads("No internet connection"));
}

TEST_F(PasswordSignIn, AlwaysSaysThatItWasRefused) {
  // Both calls fail from the start, so the form for a forgotten password and, after "cancel", the
  // sign-in itself are tested in one go.
  for (const char* call : {"POST /auth/login", "POST /auth/forgot-password"})
    server().act("rest/fail", {{"call", call}, {"message", ""}});
  click("forgot-password");
  fill("email", "anna@example.org");
  click("submit");
  EXPECT_TRUE(reads("An error occurred"));
  click("cancel");
  signIn("anna");
  EXPECT_TRUE(reads("An error occurred"));
}

TEST_F(PasswordSignIn, OutlastsARestartAlsoWithoutTheServer) {
  signIn("anna");
  ASSERT_TRUE(reaches("/home"));
  restart();
  EXPECT_TRUE(reaches("/home"));
  // The first restart still had the server. From here on the session and the username have to come
  // from the device.
  loseServer();
  restart();
  EXPECT_TRUE(reaches("/home"));
  EXPECT_EQ(authNotifierProvider()->state().user()->username, "anna");
}

TEST_F(PasswordSignIn, RemembersTheSignInOnlyIfAsked) {
  fill("name", " anna ");
  click("remember");
  signIn(" anna ");
  ASSERT_TRUE(reaches("/home"));
  signOut();
  EXPECT_TRUE(waitFor([&] { return sees("password") && valueOf("password") == "practice"; }));
  // Typed as " anna ", it comes back without the spaces.
  EXPECT_EQ(valueOf("name"), "anna");

  // Turns it off again: this sign-in has to clear what the one before stored.
  click("remember");
  click("submit");
  ASSERT_TRUE(reaches("/home"));
  signOut();
  ASSERT_TRUE(sees("name"));
  // Nothing may appear, so this waits the full 50 ms. Joined, the two values show a leftover in
  // either field.
  EXPECT_FALSE(waitFor([&] { return valueOf("name") + valueOf("password") != ""; }, std::chrono::milliseconds(50)));
}

TEST_F(PasswordSignIn, ShowsNobodyTheRememberedPassword) {
  storageServiceProvider()->saveLoginUsername("anna");
  secrets->entries["saved_login_password"] = "practice";
  const auto eye = [&] {
    return ui::findShown(window, [](GtkWidget* part) {
      return !g_strcmp0(atk_object_get_name(gtk_widget_get_accessible(part)), "Show password");
    });
  };
  // Any key replaces the remembered password as a whole. With the cursor at 3 in "practice",
  // ordinary editing would give "praxctice" for x and "prctice" for Backspace; expected are "x"
  // and "". Each key needs a restart, as the one before used the password up.
  for (const auto& [key, left] : {std::pair{GDK_KEY_x, "x"}, {GDK_KEY_BackSpace, ""}}) {
    restart();
    ASSERT_TRUE(waitFor([&] { return sees("password") && valueOf("password") == "practice"; }));
    EXPECT_FALSE(eye());
    gtk_widget_grab_focus(find("password"));
    EXPECT_STREQ(atk_object_get_description(gtk_widget_get_accessible(find("password"))), "") << "no other way either";
    gtk_editable_set_position(GTK_EDITABLE(find("password")), 3);
    driver::press(window, key);
    EXPECT_EQ(valueOf("password"), left);
    EXPECT_TRUE(eye()) << "for what is typed now";
  }
}

TEST_F(PasswordSignIn, NeverOverwritesWhatIsBeingTyped) {
  storageServiceProvider()->saveLoginUsername("anna");
  secrets->entries["saved_login_password"] = "practice";
  secrets->delay = std::chrono::seconds(2);  // the keyring asks for its own password first
  restart();
  fill("name", "ben");
  // Has to outlast the delay of 2 seconds: with a shorter limit the test would pass before the
  // keyring had answered.
  EXPECT_FALSE(waitFor([&] { return !valueOf("password").empty(); }, std::chrono::milliseconds(2500)));
  EXPECT_EQ(valueOf("name"), "ben");
}

TEST_F(PasswordSignIn, AsksOnceForAKeyringWhereThereIsNone) {
  const auto real = secretStoreProvider.replace([] { return std::make_shared<SecretStore>(); });
  Keyring keyring;
  keyring.remove();
  restart();
  signIn("anna");
  EXPECT_TRUE(reads("Login succeeded but session could not be saved on this device."));
  // Counted over the start and the sign-in together.
  EXPECT_EQ(keyring.questions(), 1);
  keyring.create();
}

TEST_F(PasswordSignIn, LeavesNoSecretInAFile) {
  click("remember");
  signIn("anna");
  ASSERT_TRUE(reaches("/home"));
  restart();
  std::ifstream file(preferences);
  const std::string stored(std::istreambuf_iterator<char>(file), {});
  // Shows that the file was read and has something in it. In an empty text no secret would be
  // found either.
  EXPECT_NE(stored.find("anna"), stored.npos);
  for (const auto& [key, secret] : secrets->entries) {
    EXPECT_EQ(stored.find(secret), stored.npos) << key;
  }
}

TEST_F(PasswordSignIn, OpensTheMeetingThatWasWaiting) {
  pendingJoinMeetingIdProvider()->set("stand-up");
  signIn("anna");
  EXPECT_TRUE(reaches("/join/stand-up"));
  await(authNotifierProvider()->logout());
  appRouterProvider()->go("/login");
  ASSERT_TRUE(waitFor([&] { return !find("meeting"); }));  // the other page has a "name" too
  // The same sign-in now leads home: the waiting meeting counts once.
  signIn("anna");
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(PasswordSignIn, ADisabledAccountIsToldSo) {
  signIn("dan");
  EXPECT_TRUE(reads("Account deactivated"));
  driver::press(window, GDK_KEY_Escape);
  // Escape came first and must not have closed the dialog, or there would be no button to click.
  click("session-ended-ok");
  EXPECT_TRUE(waitFor([&] { return !find("session-ended-ok"); }));
  EXPECT_EQ(appRouterProvider()->location(), "/login");
}

}  // namespace
}  // namespace app
