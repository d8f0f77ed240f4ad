/*
 * Builds screens from the list kScreens in real windows and checks their size, icons, words,
 * buttons and what a screen reader is told. A screen goes the same way each time: setUpScreens()
 * picks the language, ui::windowSize() is set, build() makes the content, an optional step
 * follows, and the checks wait until the window is painted. The first test runs through the whole
 * list in two looks, while the others pick screens by name. Log complaints, desktop settings and
 * the window size are shared by the process, so they are reset or put back between uses.
 */
#include "look/screens.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <set>
#include <span>

#include "look/cut_texts.h"
#include "support/mouse.h"
#include "support/temp_folder.h"
#include "toolkit/widgets/find.h"
#include "ui/theme/app_theme.h"

// What holds for every screen. A new one is tried as soon as it stands in the list.

static int complaints = 0;

/// Counts what GTK and GLib say, not the application's own notes.
static GLogWriterOutput listen(GLogLevelFlags level, const GLogField* fields, gsize count, gpointer) {
  for (const GLogField& field : std::span(fields, count)) {
    // A log domain that begins with G, such as Gtk, Gdk or GLib-GObject, marks a message of the
    // libraries. The application's own domain must therefore not begin with that letter, or its
    // warnings would count too.
    const bool library = !strcmp(field.key, "GLIB_DOMAIN") && static_cast<const char*>(field.value)[0] == 'G';
    if (library && level & (G_LOG_LEVEL_WARNING | G_LOG_LEVEL_CRITICAL)) ++complaints;
  }
  // The message still goes to the usual writer, so the reason for a failed count can be read in
  // the test's output.
  return g_log_writer_default(level, fields, count, nullptr);
}

/// A press in the middle of a button goes to what is seen there. That may be another button, as in a list of
/// suggestions, but nothing invisible.
static void expectPressesToLand(GtkWidget* window) {
  // Each button is held with a reference of its own, so its pointer stays valid even if the screen
  // drops the widget before its turn comes in the second loop.
  std::vector<std::shared_ptr<GtkWidget>> buttons;
  ui::findShown(window, [&](GtkWidget* widget) {
    // This rests on the order of the walk: what lies under a barrier has to be visited before it,
    // and what lies on top of it afterwards.
    if (gtk_style_context_has_class(gtk_widget_get_style_context(widget), "barrier")) buttons.clear();  // covers them
    if (GTK_IS_BUTTON(widget) && gtk_widget_is_sensitive(widget) && driver::isInView(widget))
      buttons.emplace_back(GTK_WIDGET(g_object_ref(widget)), g_object_unref);
    // False keeps the search going, so the walk reaches the whole window instead of stopping at
    // the first button.
    return false;
  });
  for (const auto& button : buttons) {
    if (!gtk_widget_get_mapped(button.get())) continue;  // meanwhile, an answer has come
    const auto place = driver::placeOf(button.get());
    GtkWidget* const taker = driver::takerOfPress(place);
    GtkWidget* const pressed = taker ? gtk_widget_get_ancestor(taker, GTK_TYPE_BUTTON) : nullptr;
    // The button that takes the press needn't be the one that was tried. It is enough that it
    // covers the place, so that one sees what one presses.
    EXPECT_TRUE(pressed && driver::covers(pressed, place))
        << "A press on " << driver::nameOf(button.get()) << " goes to "
        << (taker ? driver::nameOf(pressed ? pressed : taker) : "nobody");
  }
}

/// The icon theme of a desktop that has a loud icon for each name of ours, symbolic or not. They are no SVGs, which
/// would take the text's colour.
class LoudIcons {
 public:
  // The theme has to be complete on disk before GTK is told its name. The icons are read from a
  // path relative to the working directory, so the tests have to be started where app/assets/icons
  // can be found.
  LoudIcons() {
    namespace fs = std::filesystem;
    fs::create_directories(theme_);
    std::ofstream(folder_ / "Loud/index.theme")
        << "[Icon Theme]\nName=Loud\nDirectories=icons\n[icons]\nSize=24\nMinSize=8\nMaxSize=512\nType=Scalable\n";
    GdkPixbuf* loud = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, 24, 24);
    // The fill colour is written as red, green, blue, alpha, so 0xFF0080 becomes 0xFF0080FF, which
    // is opaque.
    gdk_pixbuf_fill(loud, kLoud << 8 | 0xFF);
    gdk_pixbuf_save(loud, (theme_ / "loud.png").c_str(), "png", nullptr, nullptr);
    g_object_unref(loud);
    for (const auto& icon : fs::directory_iterator("app/assets/icons")) {
      std::string name = icon.path().stem();
      fs::create_symlink("loud.png", theme_ / (name + ".png"));
      // For mic-symbolic.svg the links are mic-symbolic.png and mic.png. The name is shortened in
      // place, so the link with the full name has to be made first. An icon without "-symbolic" in
      // its name makes erase() throw.
      fs::create_symlink("loud.png", theme_ / (name.erase(name.find("-symbolic"), strlen("-symbolic")) + ".png"));
    }
    // GTK hands out a copy of the name, which the destructor puts back and then frees.
    g_object_get(gtk_settings_get_default(), "gtk-icon-theme-name", &usual_, nullptr);
    gtk_icon_theme_prepend_search_path(gtk_icon_theme_get_default(), (folder_ / "").c_str());
    g_object_set(gtk_settings_get_default(), "gtk-icon-theme-name", "Loud", nullptr);
  }
  ~LoudIcons() {
    g_object_set(gtk_settings_get_default(), "gtk-icon-theme-name", usual_, nullptr);
    g_free(usual_);
  }

  static bool areIn(GtkWidget* window) {
    // In the picture a pixel is one 32-bit word with alpha on top, so the loud colour reads
    // 0xFFFF0080. A single such pixel is enough. Icons blend at their edges, but their inner
    // pixels keep the exact colour.
    cairo_surface_t* picture = driver::picture(window);
    const auto* pixels = reinterpret_cast<const guint32*>(cairo_image_surface_get_data(picture));
    const int count = cairo_image_surface_get_stride(picture) / 4 * cairo_image_surface_get_height(picture);
    const bool found = std::ranges::count(std::span(pixels, count), 0xFF000000 | kLoud) != 0;
    cairo_surface_destroy(picture);
    return found;
  }

 private:
  static constexpr guint32 kLoud = 0xFF0080;
  TempFolder folder_;
  // Made from folder_, and so it has to be declared after it.
  const std::filesystem::path theme_ = folder_ / "Loud/icons";
  char* usual_ = nullptr;
};

TEST(Screens, FitTheSmallestWindowsInBothReadingDirectionsWithTheirOwnIconsAndGtkHasNothingToComplainOf) {
  gtk_init(nullptr, nullptr);
  const LoudIcons desktop;
  // GLib allows the writer to be set once in a process, so no other test in this program may do it
  // again.
  g_log_set_writer_func(listen, nullptr, nullptr);
  const struct {
    const char* language;
    // The first size is the smallest that counts as wide, the second is narrow. The extra step of
    // a screen is therefore run in the first look and skipped in the second.
    ui::Size window;
  } looks[] = {{"en", {900, 600}}, {"ar", {400, 720}}};
  for (const Screen& screen : kScreens) {
    for (const auto& [language, size] : looks) {
      SCOPED_TRACE(std::string(screen.name) + " " + language);
      setUpScreens(language);
      ui::windowSize()->set(size);
      // Set back after the language and the size have changed, so that what is counted comes from
      // building, showing and painting this screen.
      complaints = 0;
      GtkWidget* window = driver::open(screen.build(), size);
      if (screen.then && app::isWideLayout(size)) screen.then(window);
      await(ui::painted(window));
      letPass(std::chrono::milliseconds(100));  // much never rests
      // GTK makes a window larger when its content needs more room. An unchanged size therefore
      // proves that the content fits.
      EXPECT_EQ(gtk_widget_get_allocated_width(window), size.width);
      EXPECT_EQ(gtk_widget_get_allocated_height(window), size.height);
      EXPECT_FALSE(LoudIcons::areIn(window)) << "an icon is the desktop's";
      EXPECT_EQ(complaints, 0);
      expectPressesToLand(window);
      gtk_widget_destroy(window);
    }
  }
  setUpScreens("en");
}

// Here the extra step of a screen is run whatever the window's size. Each name must stand in
// kScreens, as the result of the search is used unchecked. Language and window size are put back
// at the end for the tests that follow.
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
  // Text half as large again: 96 * 1024 * 3 / 2 = 147456. The desktop's own value was read before
  // and is put back after the check.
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

/// What somebody hears who comes to a button by Tab: its name, and that of each panel or row in which it is.
static std::string heardAt(GtkWidget* button) {
  std::string heard;
  for (GtkWidget* at = button; at; at = gtk_widget_get_parent(at)) {
    AtkObject* const spoken = gtk_widget_get_accessible(at);
    const AtkRole role = atk_object_get_role(spoken);
    // A row counts only if it can take the focus itself. The button counts whatever its role.
    const bool isSaid =
        at == button || role == ATK_ROLE_PANEL || (role == ATK_ROLE_LIST_ITEM && gtk_widget_get_can_focus(at));
    // Names are joined from the inside out, one a line: a button "Mute" in a row "Ann" gives
    // "Mute", then "Ann". Two buttons called "Mute" thus differ as long as their rows do.
    if (const char* name = atk_object_get_name(spoken); isSaid && name) heard += name + std::string("\n");
  }
  return heard;
}

// Opens the named screen in English, hands the painted window to look and destroys it afterwards.
// So look must not keep the window or its widgets.
static void withScreen(const char* name, const std::function<void(GtkWidget* window)>& look) {
  SCOPED_TRACE(name);
  setUpScreens("en");
  const Screen& screen = *std::ranges::find(kScreens, name, &Screen::name);
  ui::windowSize()->set({1280, 720});  // pages are built for the window that was there last
  GtkWidget* window = driver::open(screen.build());
  if (screen.then) screen.then(window);
  await(ui::painted(window));
  look(window);
  gtk_widget_destroy(window);
}

TEST(Screens, TellButtonsApartForThoseWhoOnlyHearThem) {
  gtk_init(nullptr, nullptr);
  for (const char* name :
       {"home", "schedule-page", "panel-participants", "panel-participants-missing", "whiteboards-stored"}) {
    withScreen(name, [](GtkWidget* window) {
      std::set<std::string> heard;
      ui::findShown(window, [&](GtkWidget* widget) {
        // insert() reports false for a text that is already in the set, which means that two
        // buttons sound alike.
        if (GTK_IS_BUTTON(widget)) EXPECT_TRUE(heard.insert(heardAt(widget)).second) << heardAt(widget);
        return false;
      });
    });
  }
}

TEST(Screens, SayWhatTheyShowToThoseWhoOnlyHearThem) {
  gtk_init(nullptr, nullptr);
  const struct {
    const char* screen;
    AtkRole role;
    const char* name;
  } parts[] = {{"ring", ATK_ROLE_DIALOG, "Amara Okafor is calling you, Design review: the new booking page"},
               {"room-two", ATK_ROLE_TOGGLE_BUTTON, "Microphone"},
               {"panel-participants", ATK_ROLE_LIST_ITEM, "Amara Okafor (You), Host, Microphone off"},
               {"panel-participants", ATK_ROLE_LIST_ITEM, "Kenji Watanabe, ✋, Microphone off"}};
  for (const auto& [screen, role, name] : parts) {
    withScreen(screen, [=](GtkWidget* window) {
      // Collects the names of the widgets that have the right role but another name, so that a
      // failure shows what would be heard instead.
      std::string others;
      EXPECT_TRUE(ui::findShown(window,
                                [&](GtkWidget* widget) {
                                  AtkObject* const spoken = gtk_widget_get_accessible(widget);
                                  if (atk_object_get_role(spoken) != role) return false;
                                  // A widget may have no name at all, and a std::string can't be
                                  // made from null.
                                  const std::string is = atk_object_get_name(spoken) ?: "";
                                  others += is + "\n";
                                  return is == name;
                                }))
          << name << " is none of\n"
          << others;
    });
  }
}

/// Screen readers say an alert when it appears: one without words is only "alert".
TEST(Screens, ShowAlertsOnlyWithTheirWords) {
  gtk_init(nullptr, nullptr);
  // Static, because the hook below is a plain function pointer and can't capture anything.
  static std::string empty;
  // Called for state changes of any accessible object. The values are the object, the name of the
  // state and whether it is now set. It returns TRUE on each path, since FALSE would remove the
  // hook after its first call.
  const auto look = +[](GSignalInvocationHint*, guint, const GValue* values, gpointer) -> gboolean {
    auto* const spoken = ATK_OBJECT(g_value_get_object(&values[0]));
    const bool comes = g_value_get_string(&values[1]) == std::string("showing") && g_value_get_boolean(&values[2]);
    if (!comes || atk_object_get_role(spoken) != ATK_ROLE_ALERT) return TRUE;
    GtkWidget* const alert = gtk_accessible_get_widget(GTK_ACCESSIBLE(spoken));
    if (GTK_IS_LABEL(alert) && !*gtk_label_get_text(GTK_LABEL(alert))) empty += gtk_widget_get_name(alert);
    return TRUE;
  };
  const guint signal = g_signal_lookup("state-change", ATK_TYPE_OBJECT);
  // Set before the screen is built, so that alerts which appear while it opens are noticed as
  // well. It is removed at the end, or it would go on listening during later tests.
  const gulong looking = g_signal_add_emission_hook(signal, 0, look, nullptr, nullptr);
  withScreen("lobby", [](GtkWidget*) {});
  EXPECT_EQ(empty, "");
  g_signal_remove_emission_hook(signal, looking);
}
