/*
 * Goes through the sign-in pages with key presses alone, apart from a few clicks that set a scene.
 * Keys go to the window and so to whichever widget has the focus, which is why the tests wait with
 * isAt before they type. The widget names serve as ids, and several pages have a field called
 * "name", so a test first waits for a text of the new page and only then for the focus.
 */
#include "sign_in/client.h"

namespace app {
namespace {

class Keyboard : public SignInTest {
 protected:
  /// Presses the keys of a text, Enter where a line ends.
  void type(const std::string& text) {
    // Takes one byte as one key, so the texts have to be ASCII.
    for (const char c : text) {
      const guint key = c == '\n' ? GDK_KEY_Return : c == '\t' ? GDK_KEY_Tab : gdk_unicode_to_keyval(guint32(c));
      driver::press(window, key);
    }
  }
  /// Goes on with Tab until the keyboard is there.
  void tabTo(const std::string& id) {
    // The limit turns a widget that Tab never reaches into a failure instead of an endless loop.
    // If the focus is there already, no key is pressed.
    for (int i = 0; i < 20 && focus() != id; ++i) driver::press(window, GDK_KEY_Tab);
    ASSERT_EQ(focus(), id);
  }
  std::string focus() {
    GtkWidget* widget = gtk_window_get_focus(GTK_WINDOW(window));
    return widget ? gtk_widget_get_name(widget) : "";
  }
  // The focus moves some time after a page has changed, so a single look could come too early.
  bool isAt(const std::string& id) {
    return waitFor([&] { return focus() == id; });
  }
};

TEST_F(Keyboard, LeadsFromRegistrationToTheHomePage) {
  ASSERT_TRUE(isAt("name"));
  tabTo("register");
  driver::press(window, GDK_KEY_Return);
  ASSERT_TRUE(reads("Create Account"));
  ASSERT_TRUE(isAt("name"));
  // Enter leads to the next field and submits from the last. The doubled one passes over the
  // organization, which stays empty.
  type("Kim Keys\n\nkim@example.org\npractice\npractice\n");
  ASSERT_TRUE(isAt("code"));
  type(mail("kim@example.org", "code") + "\n");
  ASSERT_TRUE(isAt("verified"));
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(Keyboard, GoesFromFieldToFieldWithTab) {
  click("guest-join");
  ASSERT_TRUE(isAt("meeting"));
  type("stand-up\tTim\n");
  EXPECT_TRUE(reaches("/room/stand-up/preview"));

  restart();
  click("register");
  ASSERT_TRUE(reads("Create Account"));
  ASSERT_TRUE(isAt("name"));
  // The single Tab between the passwords has to land in the confirmation. If anything between them
  // took the focus, the second password would go astray.
  type("Tim Tabs\t\ttim@example.org\tpractice\tpractice\n");
  EXPECT_TRUE(isAt("code"));
}

TEST_F(Keyboard, SignsInAfterAPressOnRememberMe) {
  ASSERT_TRUE(isAt("name"));
  type("anna\tpractice");
  // The click comes between the password and Enter, which must still sign in and not switch the
  // box back.
  click("remember");
  type("\n");
  ASSERT_TRUE(reaches("/home"));
  EXPECT_EQ(storageServiceProvider()->getSavedLoginUsername(), "anna");
}

TEST_F(Keyboard, StaysInTheFieldAfterAFailure) {
  ASSERT_TRUE(isAt("name"));
  // With the password still empty, Enter moves on instead of submitting.
  type("anna\n");
  ASSERT_TRUE(isAt("password"));
  type("wrong\n");
  ASSERT_TRUE(sees("error"));
  EXPECT_TRUE(isAt("password"));
  // Nothing is deleted first: if typing did not replace the old text, "wrongpractice" would be
  // sent.
  type("practice\n");  // in place of the wrong one
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(Keyboard, AndNoErrorComeBackFromRegistration) {
  // The account exists already, so the registration below is refused and leaves an error to look
  // for.
  server().act("account", {{"username", "rosa"}});
  ASSERT_TRUE(isAt("name"));
  tabTo("register");
  driver::press(window, GDK_KEY_Return);
  ASSERT_TRUE(reads("Create Account"));
  ASSERT_TRUE(isAt("name"));
  type("Rosa\n\nrosa@example.org\npractice\npractice\n");
  ASSERT_TRUE(sees("error"));
  click("login");
  ASSERT_TRUE(reaches("/login"));
  EXPECT_TRUE(isAt("name"));
  EXPECT_TRUE(waitFor([&] { return !find("error"); }));
  type("anna\npractice\n");
  EXPECT_TRUE(reaches("/home"));
}

}  // namespace
}  // namespace app
