#include "l10n/texts.h"

#include <fmt/format.h>
#include <glib.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

extern "C" int _nl_msg_cat_cntr;  // gettext looks at LANGUAGE again once this has changed

namespace app {
namespace {

std::string_view languageOf(std::string_view locale) { return locale.substr(0, locale.find_first_of("_-.@")); }

}  // namespace

void setLocale(std::string_view locale) {
  if (AppLocalizations::use(languageOf(locale))) return;
  throw std::invalid_argument(fmt::format("There are no texts for the locale \"{}\"", locale));
}

bool isSupported(std::string_view locale) {
  return std::ranges::find(kLanguages, languageOf(locale)) != kLanguages.end();
}

std::string resolveLocale(const std::vector<std::string>& wanted) {
  std::string byLanguage;  // the first match by language alone, without the country
  for (std::size_t i = 0; i < wanted.size(); ++i) {
    const auto language = std::string(languageOf(wanted[i]));
    const bool bare = wanted[i].find_first_of("_-@") == std::string::npos;
    if (bare && isSupported(language)) return language;
    if (!byLanguage.empty()) return byLanguage;
    if (!isSupported(language)) continue;
    byLanguage = language;
    // "en_GB, en, fr" may go on to its plain English; "en_GB, fr" is settled.
    const bool sameFollows = i + 1 < wanted.size() && languageOf(wanted[i + 1]) == language;
    if (i == 0 && !sameFollows) return language;
  }
  return byLanguage.empty() ? kLanguages.front() : byLanguage;
}

std::vector<std::string> systemLocales() {
  std::vector<std::string> locales;
  const char* const* name = g_get_language_names();
  while (*name) {
    if (languageOf(*name) != "C" && languageOf(*name) != "POSIX") locales.emplace_back(*name);
    // After each locale GLib lists its shorter forms ("en_GB", "en"), which nobody asked for.
    char** variants = g_get_locale_variants(*name);
    for (char** variant = variants; *variant && *name && g_str_equal(*variant, *name); ++variant) {
      ++name;
    }
    g_strfreev(variants);
  }
  if (locales.empty()) locales.emplace_back("en");
  return locales;
}

void setToolkitLanguage(const std::optional<std::string>& language) {
  constexpr int kStart = sizeof "LANGUAGE=" - 1;
  static char variable[256] = "LANGUAGE=";  // the environment refers to it from now on, so it must stay valid
  static const std::string original = [] {
    const char* value = g_getenv("LANGUAGE");
    const std::string before = value ? value : "";
    g_strlcpy(variable + kStart, before.c_str(), sizeof variable - kStart);
    putenv(variable);
    return before;
  }();
  g_strlcpy(variable + kStart, language.value_or(original).c_str(), sizeof variable - kStart);
  ++_nl_msg_cat_cntr;
}

}  // namespace app
