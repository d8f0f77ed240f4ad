/*
 * Checks the frame around the pages: its tiles and menus, the keyboard, and the stack that keeps
 * pages while others are shown. Some tests open the whole root view with a session and compare the
 * router with the tiles that are marked. Others use a page stack alone, with pages built on the
 * spot, to follow focus and scrolling. The router and session are shared, so they are released
 * after each test.
 */
#include "ui/widgets/shell/root_view.h"

#include "l10n/texts.h"
#include "support/driver.h"

namespace app {
namespace {

using driver::click;

class Shell : public driver::UiTest {
 protected:
  // The session is set before the router is sent to /home, which it would not reach otherwise. It
  // then waits until the window has its size, since the layout depends on it.
  void open(ui::Size size) {
    authNotifierProvider()->set({AuthState::Authenticated{{.email = "amara@example.com", .username = "amara"}}});
    router->go("/home");
    show(ui::make<RootView>(), size);
    ASSERT_TRUE(waitFor([&] { return ui::windowSize()->state() == size && find("home"); }));
  }
  void TearDown() override {
    UiTest::TearDown();
    releaseKept();
  }
  bool marked(const char* tile) { return gtk_widget_get_state_flags(find(tile)) & GTK_STATE_FLAG_CHECKED; }

  std::shared_ptr<AppRouter> router = appRouterProvider();
};

TEST_F(Shell, LeadsToItsBranches) {
  open({1280, 720});
  // Shown to owners, not to a user without a role. Further down it has to appear in the open
  // window as soon as the session changes.
  EXPECT_FALSE(find("hostManagement"));
  click(find("dashboard"));
  EXPECT_EQ(router->location(), "/meetings");
  router->push("/meetings/42");
  router->pop();
  EXPECT_TRUE(marked("dashboard"));
  EXPECT_FALSE(marked("home"));
  click(find("dashboard"));  // stays marked when it is clicked again
  EXPECT_TRUE(marked("dashboard"));

  authNotifierProvider()->set({AuthState::Authenticated{{.role = "owner"}}});
  EXPECT_TRUE(find("hostManagement"));
}

TEST_F(Shell, WorksByKeyboard) {
  open({1280, 720});
  const auto focused = [&] {
    GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(window));
    return std::string(focus ? gtk_widget_get_name(focus) : "");
  };
  // The list is the order of the Tab key: each round checks where the keyboard is and then moves
  // it on. The first name is checked before any key is pressed.
  for (const char* next : {"home", "dashboard", "reports", "settings", "profile-menu", "bell"}) {
    EXPECT_EQ(focused(), next);
    driver::press(window, GDK_KEY_Tab);
  }
  gtk_widget_grab_focus(find("reports"));
  driver::press(window, GDK_KEY_Return);
  EXPECT_EQ(router->location(), "/reports");
  // Opening a page by its tile leaves the keyboard on that tile.
  EXPECT_EQ(focused(), "reports");
}

TEST_F(Shell, SaysWhichPageTheKeyboardHasComeTo) {
  authNotifierProvider()->set({AuthState::Unauthenticated{}});
  router->go("/login");
  show(ui::make<RootView>());
  // Walks from the focused widget up to the window and collects the names of the panels around it.
  // Exactly one may be found, so the name is neither missing nor said twice.
  const auto pages = [&] {
    std::vector<std::string> names;
    for (GtkWidget* at = ui::focusOf(window); at; at = gtk_widget_get_parent(at)) {
      AtkObject* heard = gtk_widget_get_accessible(at);
      const char* name = atk_object_get_name(heard);
      if (name && *name && atk_object_get_role(heard) == ATK_ROLE_PANEL) names.push_back(name);
    }
    return names;
  };
  EXPECT_TRUE(waitFor([&] { return pages() == std::vector<std::string>{texts.authSignIn}; }));
  router->go("/register");
  EXPECT_TRUE(waitFor([&] { return pages() == std::vector<std::string>{texts.authCreateAccount}; }));
}

/// Wherever the keyboard is there.
TEST_F(Shell, APageStandsWhereItWasLeft) {
  auto* pages = new PageStack;
  show(pages->root(), {400, 300});
  pages->show(1, {1}, [] {
    const ui::El field = (new ui::TextField({.id = "search"}))->root();
    // The content is 2000 high in a window of 300, which leaves room to scroll to 900.
    return ui::scroll(ui::column(0, {field, ui::El(ui::column(0)).size(-1, 2000)})).id("list");
  });
  driver::settle();
  GtkAdjustment* position = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(find("list")));
  // Once with the keyboard elsewhere and once in the search field at the top. In the second round,
  // returning the focus could pull the list back up to the field.
  for (const bool searched : {false, true}) {
    if (searched) gtk_widget_grab_focus(find("search"));
    // Set after the focus, because focusing the field scrolls to it.
    gtk_adjustment_set_value(position, 900);
    // The list names the pages to keep, so page 1 survives under page 2, and under page 3 in the
    // second round.
    pages->show(2 + searched, {1, 2 + searched}, [] { return ui::button("Back", "", nullptr).id("back"); });
    gtk_widget_grab_focus(find("back"));
    // Page 1 was kept, so it needs nothing that builds it.
    pages->show(1, {1}, nullptr);
    driver::settle();
    EXPECT_EQ(gtk_adjustment_get_value(position), 900);
    EXPECT_EQ(gtk_widget_is_focus(find("search")), searched);
  }
}

/// As the row of a meeting that has just been started. Screen readers would say what comes next on the page that was
/// left.
TEST_F(Shell, APageThatWasLeftDoesNotTakeTheKeyboard) {
  // Without animations the stack would change pages at once, and nothing of the old page would be
  // left to take the keyboard. They are turned off again at the end, for the tests that follow.
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", TRUE, nullptr);
  auto *pages = new PageStack, *branches = new PageStack;
  gtk_stack_set_transition_duration(pages->root().as<GtkStack>(), 60'000);  // it is still fading out
  show(pages->root());
  const ui::El start = ui::button("Start", "", [] {}), next = ui::button("Next", "", [] {});
  branches->show(1, {1}, [&] { return ui::column(0, {start, next}); });
  pages->show(1, {1}, [&] { return branches->root(); });
  for (const ui::El& button : {next, start}) gtk_widget_grab_focus(button);
  driver::press(window, GDK_KEY_Return);
  pages->show(2, {1, 2}, [] { return ui::text("Loading"); });
  // When the focused button goes, the keyboard could move to its neighbour, which is still mapped
  // on the fading page. Nothing at all may have it instead.
  gtk_widget_destroy(start);
  driver::settle();
  EXPECT_TRUE(gtk_widget_get_mapped(next));
  EXPECT_FALSE(ui::focusOf(window));
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
}

TEST_F(Shell, HasThreeDestinationsInANarrowWindow) {
  open({899, 800});
  click(find("profile"));
  EXPECT_EQ(router->location(), "/profile");
  router->go("/reports");  // by a link: it has no place of its own in the bar
  EXPECT_TRUE(marked("home"));
}

TEST_F(Shell, TakesItsMenusAlong) {
  open({1280, 720});
  click(find("profile-menu"));
  ASSERT_TRUE(waitFor([&] { return gtk_test_find_label(window, texts.profileLogout); }));
  router->push("/profile/edit");
  // The menu belongs to the page it was opened on and must not stay over the next one.
  EXPECT_TRUE(waitFor([&] { return !gtk_test_find_label(window, texts.profileLogout); }));
}

}  // namespace
}  // namespace app
