// Another language for the whole client, while it runs.
#include <glib/gi18n.h>
#include <locale.h>

#include <filesystem>

#include "sign_in/client.h"

namespace app {
namespace {

class LanguageTest : public SignInTest {
 protected:
  // Languages are listed under their own names, so the label is found whatever language is shown.
  // Settling lets the opened list come to rest before the click aims at it.
  void choose(const std::string& language) {
    click("language");
    ASSERT_TRUE(reads(language));
    driver::settle();
    driver::click(gtk_test_find_label(window, language.c_str()));
  }
  bool hasKeyboard(const char* id) {
    return waitFor([&] {
      GtkWidget *focus = gtk_window_get_focus(GTK_WINDOW(window)), *control = find(id);
      // The focus is on a widget inside the control, and GTK does not count a widget as its own
      // ancestor, so comparing the two would not do.
      return focus && control && gtk_widget_is_ancestor(focus, control);
    });
  }
};

TEST_F(LanguageTest, ReachesAllTextsAtOnceAndLeavesTheKeyboardWhereItWas) {
  // Newer C libraries translate nothing for those who have no country.
  const std::string before = setlocale(LC_MESSAGES, nullptr);
  // Makes the C library take its locales from a folder beside the test program, so German need not
  // be installed on the machine.
  g_setenv("LOCPATH", (std::filesystem::canonical("/proc/self/exe").parent_path() / "client/locales").c_str(), TRUE);
  ASSERT_TRUE(setlocale(LC_MESSAGES, "de_DE.UTF-8"));
  // GTK's own word in the system's language, as a measure: another language has to change it, and
  // going back to the system's has to restore it.
  const std::string cancel = g_dgettext("gtk30", "_Cancel");
  signIn("anna");
  ASSERT_TRUE(reaches("/home"));
  appRouterProvider()->go("/settings");
  ASSERT_TRUE(sees("language"));
  // Puts the keyboard into the control, so that it can be lost if the texts are exchanged
  // carelessly.
  gtk_widget_child_focus(find("language"), GTK_DIR_TAB_FORWARD);
  choose("Русский");
  EXPECT_TRUE(reads("Часовой пояс"));
  EXPECT_TRUE(hasKeyboard("language"));
  EXPECT_NE(g_dgettext("gtk30", "_Cancel"), cancel);

  // The language has to come back from what is stored, without being chosen again.
  restart();
  ASSERT_TRUE(reaches("/home"));
  appRouterProvider()->go("/settings");
  EXPECT_TRUE(reads("Часовой пояс"));
  choose("Как в системе");
  EXPECT_TRUE(reads("Time zone"));
  EXPECT_EQ(g_dgettext("gtk30", "_Cancel"), cancel);
  // The locale holds for the whole process, so later tests would inherit it. The old name was
  // copied into a string, because setlocale may overwrite its own.
  setlocale(LC_MESSAGES, before.c_str());
  g_unsetenv("LOCPATH");
}

}  // namespace
}  // namespace app
