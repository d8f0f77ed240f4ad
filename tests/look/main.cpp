// The program behind `tools/look`: one screen, one picture.
#include <algorithm>
#include <cstring>
#include <iostream>

#include "look/screens.h"
#include "support/driver.h"

int main(int argc, char** argv) {
  std::vector<std::string> names;
  std::string language = "en";
  ui::Size size{1280, 720};
  double textFactor = 1;
  for (int i = 1; i < argc; ++i) {
    if (!strcmp(argv[i], "--list")) {
      for (const Screen& screen : kScreens) std::cout << screen.name << "\n";
      return 0;
    }
    if (!strcmp(argv[i], "--language") && i + 1 < argc) {
      language = argv[++i];
    } else if (!strcmp(argv[i], "--text") && i + 1 < argc) {
      textFactor = g_ascii_strtod(argv[++i], nullptr);
    } else if (!strcmp(argv[i], "--size") && i + 1 < argc) {
      if (sscanf(argv[++i], "%dx%d", &size.width, &size.height) != 2) names.clear();
    } else {
      names.push_back(argv[i]);
    }
  }
  const auto screen = std::ranges::find(kScreens, names.empty() ? "" : names[0], &Screen::name);
  if (names.size() != 2 || screen == kScreens.end()) {
    std::cerr << "tools/look SCREEN OUT.png [--language ar] [--size 1280x720] [--text 1.5]\n"
                 "tools/look --list\n";
    return 2;
  }

  gtk_init(nullptr, nullptr);
  g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * PANGO_SCALE * textFactor), nullptr);
  setUpScreens(language);
  ui::windowSize()->set(size);
  GtkWidget* window = driver::open(screen->build(), size);
  if (screen->then) screen->then(window);
  driver::settle();
  const ui::Size drawn{gtk_widget_get_allocated_width(window), gtk_widget_get_allocated_height(window)};
  if (drawn != size) std::cerr << "Does not fit: it takes " << drawn.width << "x" << drawn.height << "\n";

  cairo_surface_t* picture = driver::picture(window);
  const bool written = cairo_surface_write_to_png(picture, names[1].c_str()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_destroy(picture);
  gtk_widget_destroy(window);
  app::releaseKept();
  if (!written) std::cerr << "Cannot write " << names[1] << "\n";
  return written && drawn == size ? 0 : 1;
}
