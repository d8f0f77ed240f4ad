#include "ui/theme/app_theme.h"

#include <cstring>

#include "core/utils/assets.h"
#include "ui/theme/app_colors.h"

extern "C" GResource* resources_get_resource();

namespace app {

namespace {
std::string defineColor(const char* name, Color color) {
  char line[64];
  g_snprintf(line, sizeof line, "@define-color %s #%06x;\n", name, color & 0xFFFFFF);
  return line;
}

void addSheet(std::string_view rules) {
  GtkCssProvider* sheet = gtk_css_provider_new();
  gtk_css_provider_load_from_data(sheet, rules.data(), gssize(rules.size()), nullptr);
  gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(sheet),
                                            GTK_STYLE_PROVIDER_PRIORITY_USER);
  g_object_unref(sheet);
}

/// Our theme unsets all that GTK has set, also the keys that the user wants in texts, such as those of Emacs. So GTK's
/// sheet for them is moved behind it.
void keepKeys() {
  char* name = nullptr;
  g_object_get(gtk_settings_get_default(), "gtk-key-theme-name", &name, nullptr);
  if (name && *name) {
    GtkCssProvider* keys = gtk_css_provider_get_named(name, "keys");
    char* rules = gtk_css_provider_to_string(keys);
    if (strstr(rules, "-gtk-key-bindings"))  // for a name that it doesn't know, GTK gives a whole theme
      gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(keys),
                                                GTK_STYLE_PROVIDER_PRIORITY_USER);
    g_free(rules);
  }
  g_free(name);
}

/// A key of the Arabic keyboard writes two letters, for which GTK 3 has only one old sign. What the user adds in a file
/// of this kind stays.
void writeBothLetters() {
  GtkIMContext* any = gtk_im_context_simple_new();  // it is for all of them
  gtk_im_context_simple_add_compose_file(GTK_IM_CONTEXT_SIMPLE(any), assetFile("assets/keyboard/arabic").c_str());
  g_object_unref(any);
}
}  // namespace

/// The user's own GTK theme stays as it is, for file choosers; to change it here would cost 15 ms
/// of every start.
void setUpTheme() {
  g_resources_register(resources_get_resource());  // asked for by name, or the linker drops them
  gtk_icon_theme_add_resource_path(gtk_icon_theme_get_default(), "/com/qarn/meeting/icons");

  g_object_set(gtk_settings_get_default(),
               // Tabbing to a text that can be copied, or clicking a link in it, must not select the text.
               "gtk-label-select-on-focus", FALSE,
               // A press into a film's bar goes to that place; on KDE it would only go a step that way.
               "gtk-primary-button-warps-slider", TRUE, nullptr);

  const BrandConfig& brand = BrandConfig::current();
  const std::string colors = defineColor("primary", brand.primary) + defineColor("primary_light", brand.primaryLight) +
                             defineColor("primary_dark", brand.primaryDark) +
                             defineColor("gradient_start", brand.gradientColors[0]) +
                             defineColor("gradient_end", brand.gradientColors[1]);
  addSheet(colors);
  GBytes* theme = g_resources_lookup_data("/com/qarn/meeting/theme.css", G_RESOURCE_LOOKUP_FLAGS_NONE, nullptr);
  std::string_view rest(static_cast<const char*>(g_bytes_get_data(theme, nullptr)), g_bytes_get_size(theme));
  while (!rest.empty()) {  // sheets.py has put a form feed after each
    const size_t length = rest.find('\f');
    addSheet(rest.substr(0, length));
    rest.remove_prefix(length + 1);
  }
  g_bytes_unref(theme);
  keepKeys();
  ui::on(gtk_settings_get_default(), "notify::gtk-key-theme-name", keepKeys);
  writeBothLetters();
}

bool isDark(GtkWidget* widget) {
  while (widget && !gtk_style_context_has_class(gtk_widget_get_style_context(widget), "dark")) {
    widget = gtk_widget_get_parent(widget);
  }
  return widget;
}

bool isWideLayout() { return isWideLayout(ui::windowSize()->state()); }

}  // namespace app
