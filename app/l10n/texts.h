// Every text that the user reads, in the language of the interface:
//
//   ui::text(texts.room_leave)
//   showAppToast(root(), texts.room_coHostGranted(name))
//
// A plain text is a member, a text with arguments a function. The keys stand in en.json; README.md
// tells how to add one. Main thread only. After a change of language the root application builds
// its pages anew, so read a text where it is shown and keep no copies.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "l10n/app_localizations.h"

namespace app {

extern const AppLocalizations& texts;

/// Makes `texts` those of a locale that is supported.
void setLocale(std::string_view locale);

/// In the order in which they are offered; the first is for those whose language is not among them.
extern const std::array<AppLocalizations, 7> kAppLocalizations;

/// By language alone: "en_GB" is supported, "de" is not.
bool isSupported(std::string_view locale);

/// The texts of one language. Throws std::invalid_argument for a locale that is not supported.
const AppLocalizations& lookupAppLocalizations(std::string_view locale);

/// The supported language that suits the wanted locales, the most wanted first.
std::string resolveLocale(const std::vector<std::string>& wanted);

/// What the user's system asks for.
std::vector<std::string> systemLocales();

}  // namespace app
