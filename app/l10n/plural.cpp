/*
 * Picks the form of a text for a count by ICU's plural rules, which are kept for each language.
 */
#include <unicode/upluralrules.h>

#include <map>
#include <memory>

#include "l10n/compose.h"

namespace app {

using Rules = std::unique_ptr<UPluralRules, decltype([](UPluralRules* rules) { uplrules_close(rules); })>;

const char* choose(const PluralForms& forms, std::string_view language, std::int64_t count) {
  // Fixed forms come before the rules, as English rules would put 0 under "other".
  if (count == 0 && forms.zero) return forms.zero;
  if (count == 1 && forms.exactlyOne) return forms.exactlyOne;
  static std::map<std::string, Rules> all;  // making them costs far more than asking them
  auto& rules = all[std::string(language)];
  UErrorCode status = U_ZERO_ERROR;
  if (!rules) rules.reset(uplrules_open(std::string(language).c_str(), &status));
  char16_t name[16];
  const auto length = uplrules_select(rules.get(), double(count), name, std::size(name), &status);
  // After an error this is empty, matches no form and leads to `other`. In Russian, 21 gives
  // "one".
  const std::u16string_view wanted(name, U_SUCCESS(status) ? length : 0);
  const std::pair<std::u16string_view, const char*> given[] = {
      {u"one", forms.one}, {u"two", forms.two}, {u"few", forms.few}, {u"many", forms.many}};
  for (const auto& [form, text] : given)
    if (form == wanted && text) return text;
  return forms.other;
}

}  // namespace app
