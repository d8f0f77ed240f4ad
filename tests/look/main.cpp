// The program behind `tools/look`: one screen, one picture; or all of them.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iostream>

#include "look/cut_texts.h"
#include "look/screens.h"
#include "support/driver.h"

struct Look {
  std::string language = "en";
  ui::Size size{1280, 720};
  double textFactor = 1;
};

/// Draws the screen and names the texts that don't fit. False if the screen itself doesn't.
static bool draw(const Screen& screen, const Look& look, const std::string& file) {
  SCOPED_TRACE(screen.name);  // what the driver complains of
  setUpScreens(look.language);
  ui::windowSize()->set(look.size);
  GtkWidget* window = driver::open(screen.build(), look.size);
  if (screen.then) screen.then(window);
  driver::settle();
  const ui::Size drawn{gtk_widget_get_allocated_width(window), gtk_widget_get_allocated_height(window)};
  if (drawn != look.size)
    std::cerr << screen.name << " does not fit: it takes " << drawn.width << "x" << drawn.height << "\n";

  cairo_surface_t* picture = driver::picture(window);
  const bool written = cairo_surface_write_to_png(picture, file.c_str()) == CAIRO_STATUS_SUCCESS;
  if (!written) std::cerr << "Cannot write " << file << "\n";
  cairo_surface_destroy(picture);
  for (const CutText& text : cutTexts(window))
    std::cout << screen.name << ": " << text.fault << ": " << text.text << "\n";
  gtk_widget_destroy(window);
  app::releaseKept();  // the next one begins anew: this one may have ended the session
  return written && drawn == look.size;
}

int main(int argc, char** argv) {
  std::vector<std::string> names;
  Look look;
  for (int i = 1; i < argc; ++i) {
    if (!strcmp(argv[i], "--list")) {
      for (const Screen& screen : kScreens) std::cout << screen.name << "\n";
      return 0;
    }
    if (!strcmp(argv[i], "--language") && i + 1 < argc) {
      look.language = argv[++i];
    } else if (!strcmp(argv[i], "--text") && i + 1 < argc) {
      look.textFactor = g_ascii_strtod(argv[++i], nullptr);
    } else if (!strcmp(argv[i], "--size") && i + 1 < argc) {
      if (sscanf(argv[++i], "%dx%d", &look.size.width, &look.size.height) != 2) names.clear();
    } else {
      names.push_back(argv[i]);
    }
  }
  const bool all = names.size() == 2 && names[0] == "--all";
  const auto screen = std::ranges::find(kScreens, names.empty() ? "" : names[0], &Screen::name);
  if (names.size() != 2 || (!all && screen == kScreens.end())) {
    std::cerr << "tools/look SCREEN OUT.png [--language ar] [--size 1280x720] [--text 1.5]\n"
                 "tools/look --all FOLDER [...]\n"
                 "tools/look --list\n";
    return 2;
  }

  // What the client notes in its log: that there is neither a sound server nor a realtime channel.
  g_log_set_handler(nullptr, G_LOG_LEVEL_MESSAGE, [](auto...) {}, nullptr);
  gtk_init(nullptr, nullptr);
  g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * PANGO_SCALE * look.textFactor), nullptr);
  bool fits = true;
  if (all) {
    if (g_mkdir_with_parents(names[1].c_str(), 0777) != 0) return std::perror(names[1].c_str()), 1;
    for (const Screen& each : kScreens) fits &= draw(each, look, names[1] + "/" + each.name + ".png");
  } else {
    fits = draw(*screen, look, names[1]);
  }
  return fits ? 0 : 1;
}
