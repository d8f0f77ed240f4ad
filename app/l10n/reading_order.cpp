/*
 * Marks sentences whose first letter with a direction runs against the interface language, whose
 * own name tells its direction.
 */
#include <unicode/ubidi.h>
#include <unicode/unistr.h>

#include "l10n/compose.h"
#include "l10n/texts.h"

namespace app {

static UBiDiDirection directionOf(std::string_view text) {
  const auto letters = icu::UnicodeString::fromUTF8(text);
  return ubidi_getBaseDirection(letters.getBuffer(), letters.length());
}

bool isRightToLeft() { return directionOf(languageName(texts.localeName)) == UBIDI_RTL; }

std::string inReadingOrder(std::string sentence) {
  const bool isRtl = isRightToLeft();
  // Text without such a letter, "12:30" for instance, is neutral and stays as it is.
  if (directionOf(sentence) == (isRtl ? UBIDI_LTR : UBIDI_RTL))
    sentence.insert(0, isRtl ? "\u200f" : "\u200e");  // an unseen letter
  return sentence;
}

}  // namespace app
