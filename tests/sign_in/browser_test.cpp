// Signing in through the user's own browser: a script that presses a button on the practice
// server's page and keeps what it is shown in the end.
#include <glib/gstdio.h>

#include <fstream>

#include "l10n/texts.h"
#include "services/auth/desktop_google_auth.h"
#include "sign_in/client.h"

namespace app {
namespace {

// The type under which GLib looks up the program for http links. The desktop entry and
// mimeapps.list have to name the same one.
constexpr const char* kScheme = "x-scheme-handler/http";

// The browser is a Node.js script, registered in the tests' own home by a desktop entry and
// mimeapps.list, so the client opens it through GLib like any installed one. It runs as a process
// of its own and reports back only through shown.html.
class Browser : public SignInTest {
 protected:
  /// From now on there is a browser, in which somebody makes these choices, one after the other.
  void browse(const char* choices) {
    // The link arrives as the first argument, and each choice is appended to it as one more
    // parameter. fetch follows redirects, so what gets written is the page at the end of the way,
    // and each round overwrites the page of the one before.
    const std::string script = folder_ + "/browser.mjs";
    std::ofstream(script) << "import { writeFileSync } from 'node:fs';\n"
                             "for (const choice of process.env.CHOICE.split(' ')) {\n"
                             "  const reply = await fetch(`${process.argv[2]}&choice=${choice}`);\n"
                             "  writeFileSync('"
                          << shown_ << "', await reply.text());\n}\n";
    // Has to come first: an ofstream creates no folders and would fail silently.
    g_mkdir_with_parents((folder_ + "/applications").c_str(), 0700);
    std::ofstream(folder_ + "/applications/practice-browser.desktop")
        << "[Desktop Entry]\nType=Application\nName=Browser\nExec=node " << script << " %u\nMimeType=" << kScheme
        << ";\n";
    // Otherwise wasShown could find the page of an earlier browser, for instance in a test that
    // calls browse in a loop.
    g_remove(shown_.c_str());
    // The script inherits the environment when it is launched, so this has to be set before the
    // click that opens it.
    g_setenv("CHOICE", choices, TRUE);
    choose("[Default Applications]", "practice-browser.desktop");
    // GLib takes notice of changed files with a delay. A click before that could open another
    // browser or none.
    ASSERT_TRUE(waitFor([] { return browser() == "practice-browser.desktop"; }));
  }
  /// None of the browsers on this machine is to be opened.
  void forgetBrowsers() {
    // Collects every program that GLib knows for the type, those of the system included, as
    // "a.desktop;b.desktop;", the form that mimeapps.list wants.
    std::string all;
    GList* browsers = g_app_info_get_all_for_type(kScheme);
    for (GList* item = browsers; item; item = item->next) {
      all += std::string(g_app_info_get_id(G_APP_INFO(item->data))) + ";";
    }
    // The list owns a reference to each entry as well as its own links.
    g_list_free_full(browsers, g_object_unref);
    choose("[Removed Associations]", all);
    ASSERT_TRUE(waitFor([] { return browser().empty(); }));
  }
  // Reads the file afresh on each try, because the script may still be running when the client has
  // already moved on. A missing or half-written file simply does not match yet.
  bool wasShown(const char* text) {
    return waitFor([&] {
      std::ifstream file(shown_);
      const std::string page(std::istreambuf_iterator<char>(file), {});
      return page.find(text) != std::string::npos;
    });
  }

 private:
  // The order matters: shown_ is built from folder_, which must be initialized first.
  const std::string folder_ = g_get_user_data_dir(), shown_ = folder_ + "/shown.html";

  // Writes the whole file anew, so a choice replaces the earlier one, and removed associations are
  // gone once a default is chosen.
  static void choose(const char* group, const std::string& browsers) {
    g_mkdir_with_parents(g_get_user_config_dir(), 0700);
    std::ofstream(std::string(g_get_user_config_dir()) + "/mimeapps.list") << group << "\n"
                                                                           << kScheme << "=" << browsers << "\n";
  }
  // Empty if there is no browser. The id belongs to the info, so it is copied before the reference
  // is given up.
  static std::string browser() {
    GAppInfo* info = g_app_info_get_default_for_type(kScheme, TRUE);
    const std::string id = info ? g_app_info_get_id(info) : "";
    if (info) g_object_unref(info);
    return id;
  }
};

TEST_F(Browser, IsMissed) {
  forgetBrowsers();
  click("google");
  EXPECT_TRUE(reads("Could not open a browser for Google sign-in."));
}

TEST_F(Browser, SignsInWhateverElseKnocksAtThePort) {
  // The first round comes back with a state that does not fit. It must neither sign in nor end the
  // waiting, or the second would find nobody listening.
  browse("wrong-state accept");
  click("google");
  EXPECT_TRUE(reaches("/home"));
  EXPECT_TRUE(wasShown("Signed in"));
  EXPECT_EQ(authNotifierProvider()->state().user()->username, "anna");
}

TEST_F(Browser, IsAnsweredInTheUsersLanguage) {
  browse("accept");
  setLocale("es");
  click("google");
  EXPECT_TRUE(wasShown("Puedes cerrar esta pestaña y volver a QARN Meeting."));
  EXPECT_TRUE(reaches("/home"));
  // The language is global and would otherwise reach the following tests.
  setLocale("en");
}

TEST_F(Browser, SaysWhyItDidNot) {
  // The messages are patterns for reads, so the asterisk accepts whatever reason follows.
  const struct {
    const char *choice, *message;
  } cases[] = {{"decline", "Google sign-in failed. Please try again."}, {"error", "Google refused the sign-in: *"}};
  for (const auto& [choice, message] : cases) {
    browse(choice);
    click("google");
    EXPECT_TRUE(reads(message)) << choice;
    EXPECT_TRUE(wasShown("Sign-in failed")) << choice;
  }
  browse("bad-code");  // which only the meeting service finds out
  click("google");
  EXPECT_TRUE(sees("error"));
  EXPECT_EQ(appRouterProvider()->location(), "/login");
}

TEST_F(Browser, IsWaitedForUntilTheUserOrTheTimeEndsIt) {
  // Splitting an empty text still gives one empty choice, so the page is fetched once and nothing
  // is pressed on it.
  browse("");  // leaves the page as it is
  click("google");
  ASSERT_TRUE(sees("google-cancel"));
  EXPECT_FALSE(gtk_widget_is_sensitive(find("name")));
  // Enter gives up the waiting. The fields come back, and no toast appears, because the user's own
  // cancelling is no failure.
  driver::press(window, GDK_KEY_Return);
  EXPECT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(find("name")); }));
  EXPECT_FALSE(find("toast"));

  stop();
  // Replaced between stop and start, so the new client gets the short patience from the beginning.
  // The browser from above is still registered and still chooses nothing.
  const auto impatient = desktopGoogleAuthProvider.replace(
      [] { return std::make_shared<DesktopGoogleAuth>(std::chrono::milliseconds(100)); });
  start();
  click("google");
  EXPECT_TRUE(reads("Google sign-in timed out. Please try again."));
  EXPECT_TRUE(wasShown("Sign in to QARN Meeting"));
}

}  // namespace
}  // namespace app
