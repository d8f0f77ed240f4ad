/*
 * Orders names by ICU's collation rules for the current language, with one collator kept for each
 * language in a map that has no lock.
 */
#include "l10n/name_order.h"

#include <unicode/ucol.h>

#include <map>
#include <memory>
#include <string>

#include "l10n/texts.h"

namespace app {

using Collator = std::unique_ptr<UCollator, decltype([](UCollator* collator) { ucol_close(collator); })>;

std::weak_ordering compareNames(std::string_view name, std::string_view other) {
  static std::map<std::string, Collator> collators;  // making one costs far more than a comparison
  auto& collator = collators[texts.localeName];
  UErrorCode status = U_ZERO_ERROR;
  if (!collator) collator.reset(ucol_open(texts.localeName, &status));
  const auto order =
      ucol_strcollUTF8(collator.get(), name.data(), int(name.size()), other.data(), int(other.size()), &status);
  // Names that differ in their bytes may still rank as equal, so the order is only a weak one.
  return int(order) <=> 0;
}

}  // namespace app
