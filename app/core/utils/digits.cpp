/*
 * Turns digits of any script into ASCII ones and drops unseen marks, walking the text one UTF-8
 * character at a time and copying all else byte for byte.
 */
#include "core/utils/digits.h"

#include <algorithm>

namespace app {

bool isUnseenMark(gunichar letter) {
  return letter == 0x061C || letter == 0x200B || letter == 0x200E || letter == 0x200F ||
         (letter >= 0x202A && letter <= 0x202E) || (letter >= 0x2066 && letter <= 0x2069) || letter == 0xFEFF;
}

std::string plainDigits(const std::string& text) {
  std::string plain;
  const char* const end = text.c_str() + text.size();
  for (const char* at = text.c_str(); at < end;) {
    const char* next = std::min<const char*>(g_utf8_next_char(at), end);  // it may be cut within a letter
    const gunichar letter = g_utf8_get_char(at);
    const int digit = g_unichar_digit_value(letter);
    // For U+09E9 the value is 3, so '0' + 3 adds "3"; what is no digit gives -1.
    if (digit >= 0)
      plain += char('0' + digit);
    else if (!isUnseenMark(letter))
      plain.append(at, next);
    at = next;
  }
  return plain;
}

}  // namespace app
