#include <unicode/ubidi.h>
#include <unicode/unistr.h>

#include "l10n/compose.h"
#include "l10n/texts.h"

namespace app {

std::string inReadingOrder(std::string sentence) {
  const bool isRtl = std::string_view(texts.localeName) == "ar";
  const auto letters = icu::UnicodeString::fromUTF8(sentence);
  const auto first = ubidi_getBaseDirection(letters.getBuffer(), letters.length());
  if (first == (isRtl ? UBIDI_LTR : UBIDI_RTL)) sentence.insert(0, isRtl ? "\u200f" : "\u200e");  // an unseen letter
  return sentence;
}

}  // namespace app
