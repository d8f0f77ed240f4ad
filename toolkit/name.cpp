#include "toolkit/name.h"

#include <glib.h>

#include <algorithm>

namespace app {
namespace {

constexpr int kLongest = 255;  // the limit for a meeting's name; those of people are shorter

/// Characters that control lines or the direction of text. Joiners are none: Persian, Hindi and many emoji are written
/// with them.
bool isControl(gunichar c) {
  return c < 0x20 || (c >= 0x7f && c < 0xa0) || (c >= 0x2028 && c <= 0x202e) || (c >= 0x2066 && c <= 0x2069);
}

/// Blank letters and symbols, and characters that only change others, don't make a name.
bool isSeen(gunichar c) {
  constexpr gunichar kBlank[] = {0x115f, 0x2800, 0x3164, 0xffa0};
  return g_unichar_isgraph(c) && !g_unichar_iszerowidth(c) && std::ranges::find(kBlank, c) == std::end(kBlank);
}

}  // namespace

std::string plainName(std::string_view name) {
  std::string plain;
  bool isVisible = false;
  const char* const end = name.data() + name.size();
  for (int length = 0; length < kLongest && name.data() < end;) {
    const gunichar c = g_utf8_get_char_validated(name.data(), end - name.data());
    if (c >= gunichar(-2)) break;  // no text from here on
    const std::string_view character = name.substr(0, g_utf8_skip[guchar(name.front())]);
    name.remove_prefix(character.size());
    if (isControl(c) && !g_unichar_isspace(c)) continue;
    plain += isControl(c) ? " " : character;
    isVisible = isVisible || isSeen(c);
    ++length;
  }
  return isVisible ? plain : "";
}

}  // namespace app
