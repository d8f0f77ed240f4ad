/*
 * Checks what the theme decides for the whole application: the colour for a name, the size from
 * which the layout is wide, text that grows with the desktop's setting, and how keys and reading
 * direction work in text fields. The first two are plain functions and need no window. The others
 * start GTK, call setUpScreens() and measure or type into real widgets. Language and GTK settings
 * belong to the process, so tests that switch to Arabic go back to English at the end.
 */
#include <gtest/gtest.h>

#include "look/screens.h"
#include "support/driver.h"
#include "toolkit/widgets/layers.h"
#include "ui/theme/app_colors.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/left_to_right.h"

using namespace app;

// A name leads to the same colour each time, upper and lower case count as different, and an empty
// name has a colour too.
TEST(AppColors, GiveANameItsColour) {
  EXPECT_EQ(AppColors::cameraOffColor("abc"), 0xFF283A35);
  EXPECT_EQ(AppColors::cameraOffColor(""), 0xFF28353A);
  EXPECT_NE(AppColors::cameraOffColor("Abc"), AppColors::cameraOffColor("abc"));
}

TEST(Layout, IsWideFromNineHundredBySixHundred) {
  EXPECT_TRUE(isWideLayout({900, 600}));
  // Each size breaks one bound: a pixel too narrow, a pixel too low, and 600 by 900, which has the
  // right numbers the wrong way round.
  for (const ui::Size narrow : {ui::Size{899, 800}, {1280, 599}, {600, 900}}) {
    EXPECT_FALSE(isWideLayout(narrow)) << narrow.width << "x" << narrow.height;
  }
}

TEST(Theme, FollowsTheTextSizeOfTheDesktop) {
  gtk_init(nullptr, nullptr);
  setUpScreens("en");
  // The label is made anew for each measurement, after the setting has changed.
  const auto heightAt = [](const char* classes, double factor) {
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * 1024 * factor), nullptr);
    GtkWidget* window = gtk_offscreen_window_new();
    const ui::El label = ui::text("Text", classes);
    gtk_container_add(GTK_CONTAINER(window), label);
    gtk_widget_show_all(window);
    const int height = ui::measure(label, 1000).height;
    gtk_widget_destroy(window);
    return height;
  };
  // Text that is 1.5 times as large has to make the label more than 1.3 times as high, which
  // leaves room for rounding: 20 pixels have to become at least 27.
  for (const char* classes : {"", "title", "caption", "field-label", "modal-title"})
    EXPECT_GT(heightAt(classes, 1.5), 1.3 * heightAt(classes, 1)) << classes;
}

TEST(Theme, KeepsTheKeysThatTheUserWantsInTexts) {
  gtk_init(nullptr, nullptr);
  setUpScreens("en");
  auto* field = new ui::TextField({});
  auto* area = new ui::TextArea({});
  GtkWidget* window = driver::open(ui::column(0, {field->root(), area->root()}));
  const int height = ui::measure(field->root(), 1000).height;
  // With Emacs keys Ctrl+A goes to the start of the line, so x lands before "Hello". Otherwise it
  // selects everything and x replaces it. Emacs comes twice, to show that one can return to it
  // after a theme that doesn't exist.
  const struct {
    const char *keys, *text;
  } wishes[] = {{"Emacs", "xHello"}, {"None of this name", "x"}, {"Emacs", "xHello"}, {"", "x"}};
  for (const auto& [keys, text] : wishes) {
    SCOPED_TRACE(keys);
    g_object_set(gtk_settings_get_default(), "gtk-key-theme-name", keys, nullptr);
    field->setValue("Hello"), area->setValue("Hello");
    for (GtkWidget* typed : {GTK_WIDGET(field->entry()), GTK_WIDGET(area->view())}) {
      gtk_widget_grab_focus(typed);
      gtk_bindings_activate(G_OBJECT(typed), GDK_KEY_a, GDK_CONTROL_MASK);
      driver::press(window, GDK_KEY_x);
    }
    EXPECT_EQ(field->value(), text);
    EXPECT_EQ(area->value(), text);
    EXPECT_EQ(ui::measure(field->root(), 1000).height, height);
  }
  gtk_widget_destroy(window);
}

TEST(Theme, WritesBothLettersOfAnArabicKey) {
  gtk_init(nullptr, nullptr);
  setUpScreens("ar");
  auto* field = new ui::TextField({});
  auto* area = new ui::TextArea({});
  GtkWidget* window = driver::open(ui::column(0, {field->root(), area->root()}));
  for (GtkWidget* typed : {GTK_WIDGET(field->entry()), GTK_WIDGET(area->view())}) {
    gtk_widget_grab_focus(typed);
    // Each code point is one sign that joins lam with a form of alef. Two letters are expected for
    // it, so four presses give eight.
    for (const gunichar key : {0xFEFB, 0xFEF7, 0xFEF9, 0xFEF5}) driver::press(window, gdk_unicode_to_keyval(key));
  }
  EXPECT_EQ(field->value(), "لالألإلآ");
  EXPECT_EQ(area->value(), "لالألإلآ");
  gtk_widget_destroy(window);
  setUpScreens("en");
}

TEST(LeftToRight, KeepsANumberInOrderOnAnArabicPage) {
  gtk_init(nullptr, nullptr);
  setUpScreens("ar");
  auto* field = new ui::TextField({});
  readLeftToRight(field->entry());
  GtkWidget* window = driver::open(field->root());
  gtk_window_set_focus(GTK_WINDOW(window), nullptr);  // else the keyboard's language counts
  field->setValue("4207 6543");
  // The picture is thrown away: what counts is that the window has been drawn before the layout is
  // asked for positions.
  cairo_surface_destroy(driver::picture(window));
  PangoRectangle first, last;
  pango_layout_index_to_pos(gtk_entry_get_layout(field->entry()), 0, &first);
  // The text has nine bytes, so 0 is the first digit and 8 the last. If the two groups were
  // swapped, as in "6543 4207", the first digit would stand further right than the last.
  pango_layout_index_to_pos(gtk_entry_get_layout(field->entry()), 8, &last);
  EXPECT_LT(first.x, last.x);
  gtk_widget_destroy(window);
  setUpScreens("en");
}
