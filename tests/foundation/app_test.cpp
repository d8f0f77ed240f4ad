/*
 * Starts the whole application in a window and checks where its router leads as the session, links
 * and the language change. A test sets the session through the kept providers, calls start() and
 * then waits on the router, because navigation may follow a change only later. Links come as start
 * arguments or through the launch channel. The providers are shared with the application, so they
 * are released between tests.
 */
#include "app/app.h"

#include "l10n/texts.h"
#include "support/driver.h"

namespace app {
namespace {

using driver::find;

class Application : public testing::Test {
 protected:
  static void SetUpTestSuite() { releaseKept(); }  // other tests may have left a page open
  void start(std::vector<std::string> arguments = {}) {
    gtk_window_set_default_size(GTK_WINDOW(window), 1280, 720);
    new ZunaroApp({GTK_WINDOW(window), messenger, std::move(arguments)});
    gtk_widget_show(window);
  }
  // The window goes first, so that its widgets are gone before the providers they use are
  // released.
  ~Application() override {
    gtk_widget_destroy(window);
    releaseKept();
  }
  bool reaches(const std::string& location) {
    return waitFor([&] { return router->location() == location; });
  }

  std::shared_ptr<Messenger> messenger = std::make_shared<Messenger>();
  std::shared_ptr<AuthNotifier> auth = authNotifierProvider();
  std::shared_ptr<AppRouter> router = appRouterProvider();
  GtkWidget* window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
};

TEST_F(Application, WaitsOnTheSplashUntilTheSessionIsKnown) {
  auth->set({AuthState::Loading{}});
  start();
  // Here the wait has to fail: for 100 milliseconds the page must not leave the splash.
  EXPECT_FALSE(waitFor([&] { return router->location() != "/"; }, std::chrono::milliseconds(100)));
  auth->set({AuthState::Authenticated{}});
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(Application, StaysWhereALinkHasLed) {
  auth->set({AuthState::Loading{}});
  start({"--verbose", "zunaro://join/ABC?pwd=YWJj"});
  EXPECT_EQ(router->location(), "/join/ABC?pwd=YWJj");
  auth->set({AuthState::Unauthenticated{}});
  EXPECT_FALSE(waitFor([&] { return router->location() != "/join/ABC?pwd=YWJj"; }, std::chrono::milliseconds(100)));

  // Hands a link to the running application and returns once the call has been answered. The page
  // may change later still.
  const auto open = [&](const char* link) { await(messenger->call(kLaunchChannel, "open", ValueList{link})); };
  open("zunaro://join/DEF");
  EXPECT_TRUE(reaches("/join/DEF"));
  open("zunaro://join/ABC?pwd=YWJj");  // for the second time within three seconds
  EXPECT_EQ(router->location(), "/join/DEF");

  const int page = router->state().top().id;
  // The location stays the same, without the query, so only a new page id shows that the link was
  // followed again.
  open("zunaro://join/DEF?again=1");  // for who went back from the lobby
  EXPECT_TRUE(waitFor([&] { return router->state().top().id != page; }));
  EXPECT_EQ(router->location(), "/join/DEF");
}

TEST_F(Application, FollowsTheLastOfManyLinks) {
  auth->set({AuthState::Unauthenticated{}});
  start();
  const int pages = router->state().lastId;
  for (int i = 1; i <= 50; ++i) {
    await(messenger->call(kLaunchChannel, "open", ValueList{"zunaro://join/" + std::to_string(i)}));
  }
  EXPECT_TRUE(reaches("/join/50"));
  // Fifty links may open fewer than ten pages: those overtaken by a later link are passed over,
  // and the last one counts.
  EXPECT_LT(router->state().lastId, pages + 10);
}

TEST_F(Application, ChangesItsLanguageWhileItRuns) {
  auth->set({AuthState::Authenticated{}});
  localeProvider()->setLocale("en");
  start();
  ASSERT_TRUE(reaches("/home"));
  router->goBranch(Branch::meetings);
  localeProvider()->setLocale("ar");
  // Looks for a label of the running window: texts and direction must change in place, and the
  // branch must remain.
  EXPECT_TRUE(waitFor([&] { return gtk_test_find_label(window, "الإعدادات"); }));
  EXPECT_EQ(gtk_widget_get_direction(window), GTK_TEXT_DIR_RTL);
  EXPECT_EQ(router->location(), "/meetings");
  localeProvider()->setLocale("en");
  EXPECT_TRUE(waitFor([&] { return gtk_test_find_label(window, "Settings"); }));
}

}  // namespace
}  // namespace app
