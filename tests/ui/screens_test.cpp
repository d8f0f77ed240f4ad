#include "look/screens.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "look/cut_texts.h"
#include "support/driver.h"
#include "ui/theme/app_theme.h"

// What holds for every screen. A new one is tried as soon as it stands in the list.

static int complaints = 0;

/// Counts what GTK and GLib say, not the application's own notes.
static GLogWriterOutput listen(GLogLevelFlags level, const GLogField* fields, gsize count, gpointer) {
  for (const GLogField& field : std::span(fields, count)) {
    const bool library = !strcmp(field.key, "GLIB_DOMAIN") && static_cast<const char*>(field.value)[0] == 'G';
    if (library && level & (G_LOG_LEVEL_WARNING | G_LOG_LEVEL_CRITICAL)) ++complaints;
  }
  return g_log_writer_default(level, fields, count, nullptr);
}

/// Nothing invisible lies above one that is in view. Another button may, as in a list of suggestions.
static void expectButtonsGetTheirClicks(GtkWidget* widget, gpointer window) {
  if (!gtk_widget_get_mapped(widget) || !gtk_widget_is_sensitive(widget)) return;
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), expectButtonsGetTheirClicks, window);
  if (!GTK_IS_BUTTON(widget)) return;
  int left = 0, top = 0;
  for (GtkWidget* around = widget; around; around = gtk_widget_get_parent(around)) {
    gtk_widget_translate_coordinates(widget, around, gtk_widget_get_allocated_width(widget) / 2,
                                     gtk_widget_get_allocated_height(widget) / 2, &left, &top);
    if (left < 0 || top < 0 || left >= gtk_widget_get_allocated_width(around) ||
        top >= gtk_widget_get_allocated_height(around))
      return;
  }
  double x = left, y = top;
  gpointer taker = nullptr;
  gdk_window_get_user_data(driver::hit(gtk_widget_get_window(GTK_WIDGET(window)), x, y), &taker);
  EXPECT_TRUE(gtk_widget_get_ancestor(GTK_WIDGET(taker), GTK_TYPE_BUTTON))
      << gtk_widget_get_name(widget) << " lies below " << gtk_widget_get_name(GTK_WIDGET(taker));
}

TEST(Screens, FitTheSmallestWindowsInBothReadingDirectionsAndGtkHasNothingToComplainOf) {
  gtk_init(nullptr, nullptr);
  g_log_set_writer_func(listen, nullptr, nullptr);
  const struct {
    const char* language;
    ui::Size window;
  } looks[] = {{"en", {900, 600}}, {"ar", {400, 720}}};
  for (const Screen& screen : kScreens) {
    for (const auto& [language, size] : looks) {
      SCOPED_TRACE(std::string(screen.name) + " " + language);
      setUpScreens(language);
      ui::windowSize()->set(size);
      complaints = 0;
      GtkWidget* window = driver::open(screen.build(), size);
      if (screen.then && app::isWideLayout(size)) screen.then(window);
      await(ui::painted(window));
      letPass(std::chrono::milliseconds(100));  // much never rests
      EXPECT_EQ(gtk_widget_get_allocated_width(window), size.width);
      EXPECT_EQ(gtk_widget_get_allocated_height(window), size.height);
      EXPECT_EQ(complaints, 0);
      const auto covering = ui::Layers::of(gtk_bin_get_child(GTK_BIN(window))).covering();
      expectButtonsGetTheirClicks(covering.empty() ? ui::El(window) : covering.front().content, window);
      gtk_widget_destroy(window);
    }
  }
  setUpScreens("en");
}

static void expectNoWordIsCut(const std::vector<const char*>& names, const char* language, ui::Size size) {
  for (const char* name : names) {
    SCOPED_TRACE(name);
    const Screen& screen = *std::ranges::find(kScreens, name, &Screen::name);
    setUpScreens(language);
    ui::windowSize()->set(size);
    GtkWidget* window = driver::open(screen.build(), size);
    if (screen.then) screen.then(window);
    await(ui::painted(window));
    for (const CutText& text : cutTexts(window)) ADD_FAILURE() << text.fault << ": " << text.text;
    EXPECT_EQ(gtk_widget_get_allocated_height(window), size.height);
    gtk_widget_destroy(window);
  }
  setUpScreens("en");
  ui::windowSize()->set({1280, 720});
}

TEST(Screens, NoWordIsCutOnASmallLaptopWithEnlargedText) {
  gtk_init(nullptr, nullptr);
  GtkSettings* desktop = gtk_settings_get_default();
  int usual = 0;
  g_object_get(desktop, "gtk-xft-dpi", &usual, nullptr);
  g_object_set(desktop, "gtk-xft-dpi", 96 * PANGO_SCALE * 3 / 2, nullptr);
  expectNoWordIsCut({"home", "meetings", "meetings-previous", "meeting-details", "meeting-pane", "change-password",
                     "profile-audio", "room-sharing", "hosts", "contacts"},  // where there is least room
                    "en", {1024, 600});
  g_object_set(desktop, "gtk-xft-dpi", usual, nullptr);
}

TEST(Screens, NoLongWordIsCutInANarrowWindow) {
  gtk_init(nullptr, nullptr);
  expectNoWordIsCut({"home", "schedule-edit"}, "ru", {420, 760});
}
