// The client's pages in a window, against a practice server, and a person who uses them.
#pragma once

#include "l10n/texts.h"
#include "look/screens.h"
#include "providers/app_router.h"
#include "services/realtime/websocket_notifier.h"
#include "support/driver.h"
#include "support/memory_secrets.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"
#include "toolkit/widgets/find.h"
#include "ui/widgets/shell/root_view.h"

namespace app {

/// The tests of one suite share a server, which begins anew for each.
class ClientTest : public driver::UiTest {
 protected:
  ClientTest() { releaseKept(); }  // what the end of an earlier test has still asked for
  static void SetUpTestSuite() {
    UiTest::SetUpTestSuite();
    setUpScreens("en");
    server = std::make_unique<PracticeServer>();
  }
  static void TearDownTestSuite() { server.reset(); }
  void TearDown() override {
    UiTest::TearDown();
    releaseKept();
    server->act("reset");
  }

  /// As a guest if nobody has signed in.
  void openAt(const std::string& location) {
    appRouterProvider()->go(location);
    show(ui::make<RootView>());
  }
  void signIn(const char* name = "anna") {
    await(authNotifierProvider()->login(name, "practice"));
    ASSERT_TRUE(authNotifierProvider()->state().user());
  }

  /// A click on a control that is there soon.
  void click(const char* id) {
    ASSERT_TRUE(waitFor([&] { return find(id) && gtk_widget_is_sensitive(find(id)); })) << id;
    driver::click(find(id));
  }
  void clickText(const std::string& text) {
    ASSERT_TRUE(reads(text)) << text;
    driver::click(shown(window, text));
  }
  /// Whether the text can be read somewhere, soon.
  bool reads(const std::string& text) {
    return waitFor([&] { return isShown(text); });
  }
  bool isShown(const std::string& text) { return shown(window, text); }
  static std::string copied() {
    const std::unique_ptr<char, decltype(&g_free)> text(
        gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD)), g_free);
    return text ? text.get() : "";
  }
  testing::AssertionResult reaches(const std::string& location) {
    if (waitFor([&] { return appRouterProvider()->location() == location; })) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "still at " << appRouterProvider()->location();
  }

  static inline std::unique_ptr<PracticeServer> server;

 private:
  /// The first label on screen that has the text, which may hold wildcards.
  static GtkWidget* shown(GtkWidget* widget, const std::string& text) {
    return ui::findShown(widget, [&](GtkWidget* each) {
      return GTK_IS_LABEL(each) && g_pattern_match_simple(text.c_str(), gtk_label_get_text(GTK_LABEL(each)));
    });
  }

  Subscription http_ = httpClientProvider.replace(
      [] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server->api(), .log = false}); });
  Subscription channel_ =
      webSocketNotifierProvider.replace([] { return std::make_shared<WebSocketNotifier>(server->realtime()); });
  TempFolder folder_;
  Subscription storage_ =
      storageServiceProvider.replace([this] { return std::make_shared<StorageService>(folder_ / "preferences.json"); });
  Subscription secrets_ = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
};

}  // namespace app
