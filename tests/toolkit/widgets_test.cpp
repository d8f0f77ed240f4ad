#include "support/driver.h"

using namespace driver;
using namespace ui;

namespace {

Rect centred(Size window, El) { return {window.width / 2 - 100, window.height / 2 - 50, 200, 100}; }

struct Widgets : UiTest {
  /// Opens a dialog with two buttons that answer 1 and 2; 0 stands for dismissed.
  void openDialog() {
    auto future = ask<int>(find("page"), [](Close<int> close) {
      return column(0, {button("One", "", [close] { close(1); }).id("one"),
                        button("Two", "", [close] { close(2); }).id("two")});
    }, {.place = centred, .barrier = "dim"});
    auto keep = [](app::Future<std::optional<int>> future, std::optional<int>& answer) -> app::Task<void> {
      answer = (co_await future).value_or(0);
    };
    answer.reset();
    app::spawn(keep(future, answer));
  }
  std::optional<int> answer;
};

TEST_F(Widgets, ADialogCoversThePageKeepsTheKeyboardAndGivesTheFocusBack) {
  int clicks = 0;
  show(column(0, {button("Page", "", [&] { ++clicks; }).id("button")}).id("page"));
  gtk_widget_grab_focus(find("button"));
  openDialog();
  ASSERT_TRUE(sees("two"));
  EXPECT_FALSE(gtk_widget_has_focus(find("button")));  // what one types is not for the page
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("one")));
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("two")));
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("one")));  // round and round
  click(find("two"));
  EXPECT_TRUE(waitFor([&] { return answer == 2; }));
  ASSERT_TRUE(gone("two"));
  EXPECT_TRUE(gtk_widget_has_focus(find("button")));

  openDialog();
  ASSERT_TRUE(sees("two"));
  click(find("button"));  // lies under the barrier: dismisses the dialog instead
  EXPECT_TRUE(waitFor([&] { return answer == 0; }));
  EXPECT_EQ(clicks, 0);
  ASSERT_TRUE(gone("two"));
  openDialog();
  ASSERT_TRUE(sees("two"));
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(waitFor([&] { return answer == 0; }));
}

TEST_F(Widgets, AnActionThatReturnsATaskRunsOneAtATime) {
  struct Page : Component {
    Page(int& sent) : sent(sent) { setRoot(button("Send", "", [this] { return send(); }).id("send")); }
    app::Task<void> send() {
      ++sent;
      co_await app::sleepFor(20ms);
      ++sent;
    }
    int& sent;
  };
  int sent = 0;
  show(make<Page>(sent));
  click(find("send"));
  click(find("send"));
  EXPECT_EQ(sent, 1);
  EXPECT_TRUE(waitFor([&] { return sent == 2; }));
  click(find("send"));
  EXPECT_EQ(sent, 3);
  gtk_widget_destroy(std::exchange(window, nullptr));
  waitFor([] { return false; }, 40ms);
  EXPECT_EQ(sent, 3);  // ended with the page
}

TEST_F(Widgets, AHiddenPartStaysHiddenUntilItIsShownWhole) {
  const El part = column(0, {text("inside").id("inside")}).visible(false);
  show(column(0, {part}));
  EXPECT_FALSE(find("inside"));
  part.visible(true);
  EXPECT_TRUE(sees("inside"));
}

}  // namespace
