/*
 * Restores the chosen language at the start, stores each new choice, and resolves it to a language
 * for the interface.
 */
#include "providers/preferences/locale_provider.h"

#include "l10n/texts.h"

namespace app {

constexpr const char* kLocaleCode = "locale_code";  // an empty text stands for the system's

LocaleSettingsNotifier::LocaleSettingsNotifier() : StateNotifier(std::nullopt) {
  const std::string stored = storage_->getString(kLocaleCode).value_or("");
  if (!stored.empty()) set(stored);
}

void LocaleSettingsNotifier::setLocale(std::optional<std::string> language) {
  storage_->setString(kLocaleCode, language.value_or(""));
  set(std::move(language));
}

std::string LocaleSettingsNotifier::resolved() const {
  // A chosen language is the only candidate; without one, the system's whole list is.
  return resolveLocale(state() ? std::vector{*state()} : systemLocales());
}

}  // namespace app
