/*
 * Prepares texts for comparing, searching, showing and copying. forSearch builds on lowerCase: it
 * splits letters from their accents, folds the case and then drops what isAccent recognises. The
 * functions for numbers put in unseen direction marks, or spaces between the digits, and leave the
 * digits themselves alone.
 */
#include "core/utils/text.h"

#include <pango/pango.h>
#include <unicode/locid.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <cctype>
#include <memory>
#include <vector>

#include "core/utils/pattern.h"
#include "l10n/texts.h"

namespace app {

std::string trimmed(const std::string& text) {
  const auto space = [](unsigned char c) { return std::isspace(c) != 0; };
  const auto first = std::find_if_not(text.begin(), text.end(), space);
  // The search from the back stops at `first`, so a text of nothing but white space comes out
  // empty.
  const auto last = std::find_if_not(text.rbegin(), std::make_reverse_iterator(first), space).base();
  return {first, last};
}

std::string lowerCase(const std::string& text) {
  // Turkish also has a small i without a dot and a capital one with it. All are found by any of them.
  static const Pattern turkish("i\u0307|ı");
  // "İ" folds to "i" and U+0307, while "ı" stays as it is. The pattern turns both into a plain
  // "i".
  const std::unique_ptr<char, decltype(&g_free)> folded(g_utf8_casefold(text.c_str(), -1), g_free);
  return turkish.replace(folded.get(), "i");
}

/// A mark that only stands above or below its letter, as accents and the short vowels of Arabic do. The vowels of Hindi
/// and Bengali are none, nor is the dot that makes another letter there.
static bool isAccent(gunichar letter) {
  // Ordinary letters have class 0, the dot of Hindi 7 and its sign for a dropped vowel 9, so they
  // stay.
  const int place = g_unichar_combining_class(letter);
  return place >= 200 || (place >= 10 && place <= 36);
}

std::string forSearch(const std::string& text) {
  // Splitting has to come first: "é" becomes "e" and U+0301, whose class 230 makes it an accent.
  // Text that isn't valid UTF-8 gives no parts, and so an empty result.
  const std::unique_ptr<char, decltype(&g_free)> parts(g_utf8_normalize(text.c_str(), -1, G_NORMALIZE_ALL), g_free);
  const std::string letters = lowerCase(parts ? parts.get() : "");
  std::string found;
  for (const char *at = letters.c_str(), *next; *at; at = next) {
    next = g_utf8_next_char(at);
    if (!isAccent(g_utf8_get_char(at))) found.append(at, next);
  }
  return found;
}

std::string upperCase(const std::string& text) {
  std::string upper;
  // In Turkish, "i" becomes "İ".
  return icu::UnicodeString::fromUTF8(text).toUpper(icu::Locale(texts.localeName)).toUTF8String(upper);
}

std::string shortened(const std::string& text, std::size_t bytes) {
  if (text.size() <= bytes) return text;
  const char* const start = text.c_str();
  const int length = int(g_utf8_strlen(start, -1));
  std::vector<PangoLogAttr> places(std::size_t(length) + 1);
  pango_get_log_attrs(start, int(text.size()), -1, pango_language_get_default(), places.data(), length + 1);
  // This is the last character that starts within the limit; the loop then goes back to where a
  // cursor may stand, so that a letter keeps its accents. For "aé", three bytes long, a limit of 2
  // gives "a".
  const char* end = g_utf8_find_prev_char(start, start + bytes + 1);
  while (end > start && !places[std::size_t(g_utf8_pointer_to_offset(start, end))].is_cursor_position)
    end = g_utf8_find_prev_char(start, end);
  return {start, end};
}

std::string leftToRight(const std::string& text) { return "\u2066" + text + "\u2069"; }

std::string numberToCopy(const std::string& number) {
  const bool isOneWord = std::ranges::all_of(number, [](char c) { return g_ascii_isalnum(c); });
  return (isRightToLeft() && !isOneWord ? "\u200e" : "") + number;
}

std::string numbersInOrder(const std::string& written) {
  static const Pattern arabic(R"([\xD6-\xDF]|\xE0[\xA0-\xA3])");  // or Hebrew
  // Either "+", "0" or a code in brackets with a long run of digits, or groups of 3-3-4, or at
  // least three groups of four. A lone year doesn't match.
  static const Pattern numbers(
      R"((?<![\w+])(?:(?:\+|0|\(\+?\d{2,5}\) ?)\d[\d ()-]{6,}\d|\d{3} \d{3} \d{4}|\d{4}(?: \d{4}){2,}+))");
  return isRightToLeft() || arabic.isIn(written) ? numbers.replace(written, "\u200e\\0") : written;
}

std::string groupedNumber(const std::string& text) {
  if (text.size() < 8 || !std::ranges::all_of(text, [](unsigned char c) { return std::isdigit(c); })) return text;
  std::string groups;
  for (const char digit : text) {
    // Four digits and a space make 5, so a space is due at lengths 4, 9, 14 and so on.
    if (groups.size() % 5 == 4) groups += ' ';
    groups += digit;
  }
  return groups;
}

}  // namespace app
