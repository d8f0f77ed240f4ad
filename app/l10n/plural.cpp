#include <cstdlib>

#include "l10n/compose.h"

namespace app {
namespace {

using Form = const char* PluralForms::*;

// The cardinal rules of the Unicode CLDR for whole numbers.
Form category(std::string_view language, std::int64_t n) {
  const auto ones = n % 10, tens = n % 100;
  if (language == "ar") {
    if (n == 0) return &PluralForms::zero;
    if (n == 1) return &PluralForms::one;
    if (n == 2) return &PluralForms::two;
    if (tens >= 3 && tens <= 10) return &PluralForms::few;
    if (tens >= 11) return &PluralForms::many;
  } else if (language == "ru") {
    if (ones == 1 && tens != 11) return &PluralForms::one;
    if (ones >= 2 && ones <= 4 && (tens < 12 || tens > 14)) return &PluralForms::few;
    return &PluralForms::many;
  } else {
    const bool zeroIsSingular = language == "bn" || language == "hi" || language == "fr";
    if (n == 1 || (n == 0 && zeroIsSingular)) return &PluralForms::one;
    if ((language == "es" || language == "fr") && n != 0 && n % 1'000'000 == 0) {
      return &PluralForms::many;
    }
  }
  return &PluralForms::other;
}

}  // namespace

const char* choose(const PluralForms& forms, std::string_view language, std::int64_t count) {
  if (count == 0 && forms.zero) return forms.zero;
  if (count == 1 && forms.exactlyOne) return forms.exactlyOne;
  const char* form = forms.*category(language, std::abs(count));
  return form ? form : forms.other;
}

}  // namespace app
