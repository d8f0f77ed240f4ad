/*
 * Runs the real client inside the test process and operates it through its widgets. main prepares
 * what lasts for the whole run, in a fixed order: the temporary home before GTK, then the practice
 * server, its addresses in EnvConfig and the theme. Each fixture then starts a client with empty
 * preferences and secrets and closes it at the end, while the server and what it knows carry on
 * from test to test. The client answers in its own time, so the helpers poll with waitFor instead
 * of looking once.
 */
#include "sign_in/client.h"

#include <glib/gstdio.h>

#include <filesystem>

#include "services/reachability_service.h"
#include "ui/theme/app_theme.h"

namespace app {

// Made at the first call, which is in main, and kept until the process ends.
PracticeServer& SignInTest::server() {
  static PracticeServer server;
  return server;
}

static bool serverAnswers() { return await(reachabilityServiceProvider()->isBackendReachable()); }

// The members are ready before this body runs, so the client already finds the secret store in
// memory. The preferences go first, because a language or user name left by the last test would be
// read at the start.
SignInTest::SignInTest() {
  g_remove(preferences.c_str());
  start();
}

SignInTest::~SignInTest() {
  // The next test shares the server and would otherwise begin while it is still away.
  if (serverAway_) waitFor(serverAnswers);
  stop();
}

void SignInTest::start(std::vector<std::string> arguments) {
  messenger = std::make_shared<Messenger>();
  window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_default_size(GTK_WINDOW(window), 1280, 720);
  // Begun before the client exists and not waited for, so a link among the arguments can meet a
  // session that is still being restored.
  authNotifierProvider()->restore();
  new ZunaroApp({GTK_WINDOW(window), messenger, std::move(arguments)});
  gtk_widget_show(window);
  // Focus and clicks need a window that is on the screen.
  waitFor([&] { return gtk_widget_get_mapped(window); });
  driver::giveFocus(window, true);
}

void SignInTest::stop() {
  // The pointer is cleared before the widgets go, so a second stop, such as the destructor's after
  // a test's own, destroys nothing twice.
  if (window) gtk_widget_destroy(std::exchange(window, nullptr));
  releaseKept();
}

bool SignInTest::reads(const std::string& text) {
  return waitFor([&] {
    // The text is a pattern in which * and ? are wildcards. A label that exists but is not mapped,
    // as on a hidden page, does not count.
    GtkWidget* label = gtk_test_find_label(window, text.c_str());
    return label && gtk_widget_get_mapped(label);
  });
}

void SignInTest::fill(const char* id, const std::string& text) {
  ASSERT_TRUE(sees(id)) << id;
  // Fields are locked while a call is under way, so being there is not enough. A failure ends only
  // this helper, and the test goes on.
  ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(find(id)); })) << id;
  gtk_entry_set_text(GTK_ENTRY(find(id)), text.c_str());
}

void SignInTest::click(const char* id) {
  ASSERT_TRUE(sees(id)) << id;
  ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(find(id)); })) << id;
  driver::click(find(id));
}

void SignInTest::signIn(const std::string& name, const std::string& password) {
  fill("name", name);
  fill("password", password);
  click("submit");
}

void SignInTest::signOut() {
  await(authNotifierProvider()->logout());
  ASSERT_TRUE(reaches("/login"));
}

void SignInTest::loseServer() {
  server().act("off", {{"seconds", 3}});
  // Switching off takes effect with a delay; a test that went on at once might still get an
  // answer.
  ASSERT_TRUE(waitFor([] { return !serverAnswers(); }));
  serverAway_ = true;
}

std::string SignInTest::mail(const std::string& address, const std::string& part) {
  const Value mails = server().look("mails", {{"to", address}});
  const auto* list = mails.get<ValueList>("mails");
  // Does not wait: the mail has to be there already. The exception fails the test with the address
  // in its message.
  if (!list || list->empty()) throw std::runtime_error("no mail to " + address);
  return *list->front().get<std::string>(part);
}

}  // namespace app

/// A home of their own for the tests: nothing of the user's is read or changed.
struct Home {
  Home() {
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"}) g_setenv(name, folder.c_str(), TRUE);
    g_setenv("GSETTINGS_BACKEND", "memory", TRUE);
    // GLib works out its folders once and keeps them. If anything had asked earlier, the variables
    // would come too late and the tests would write into the user's own home.
    if (g_get_user_config_dir() != folder) throw std::logic_error("GLib knows another home already");
  }
  ~Home() {
    // With an error code, a failed removal does not throw out of the destructor.
    std::error_code gone;
    std::filesystem::remove_all(folder, gone);
  }

  // As a member it is initialized before the constructor's body, which needs it.
  const std::string folder = [] {
    const std::unique_ptr<char, void (*)(void*)> made(g_dir_make_tmp(nullptr, nullptr), g_free);
    return std::string(made.get());
  }();
};

int main(int argc, char** argv) {
  // Comes before gtk_init, which may already ask GLib for its folders, and outlives all tests,
  // since they run before main returns.
  const Home home;
  gtk_init(&argc, &argv);
  testing::InitGoogleTest(&argc, argv);
  const std::string& api = app::SignInTest::server().api();
  // Cuts from the last "/api" on, so a base ending in "/api/v1" leaves just the server's origin,
  // where the sign-in page has its own path.
  const std::string origin = api.substr(0, api.rfind("/api"));
  app::EnvConfig::runtime = {{"API_BASE_URL", api},
                             {"WS_BASE_URL", app::SignInTest::server().realtime()},
                             {"GOOGLE_SIGN_IN_URL", origin + "/practice/browser-sign-in"},
                             {"GOOGLE_CLIENT_ID", "practice"}};
  app::setUpTheme();
  // A page that fades out could still be found, and clicked.
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
  return RUN_ALL_TESTS();
}
