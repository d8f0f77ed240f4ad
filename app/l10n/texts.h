// Every text that the user reads, in the language of the interface:
//
//   ui::text(texts.room_leave)
//   showAppToast(root(), texts.room_coHostGranted(name))
//
// A plain text is a member, a text with arguments a function. The keys stand in en.json; README.md
// tells how to add one. Main thread only. After a change of language the root application builds
// its pages anew, so read a text where it is shown and keep no copies.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "l10n/app_localizations.h"

namespace app {

inline constexpr AppLocalizations texts;

/// Makes `texts` those of a locale. Goes by language alone: "en_GB" is supported, "de" is not and throws
/// std::invalid_argument.
void setLocale(std::string_view locale);
bool isSupported(std::string_view locale);

/// Those that tables.py lists, in the order in which they are offered; the first is for those whose language is not
/// among them.
extern const std::span<const char* const> kLanguages;
/// What a language calls itself.
const char* languageName(std::string_view language);
/// Whether the language of the interface is.
bool isRightToLeft();

/// The supported language that suits the wanted locales, the most wanted first.
std::string resolveLocale(const std::vector<std::string>& wanted);

/// What the user's system asks for.
std::vector<std::string> systemLocales();

/// GTK has texts of its own: in file choosers, in the menus of text fields. Without a language, they are in the
/// system's again. The first call must come before there are other threads, as these read the program's environment,
/// too.
void setToolkitLanguage(const std::optional<std::string>& language);

}  // namespace app
