/*
 * Makes initials from the words of a name, with Pango telling where a letter and its accents end.
 */
#include "core/utils/initials.h"

#include <pango/pango.h>

#include <algorithm>
#include <iterator>
#include <sstream>
#include <vector>

#include "core/utils/text.h"

namespace app {

std::string upperInitial(const std::string& name) {
  constexpr int kLongest = 40;  // bytes: enough for any emoji, and an end to piles of accents
  const char *start = name.c_str(), *end = nullptr;
  // Sets end behind the last whole, valid character within 40 bytes, so Pango gets no letter that
  // was cut.
  g_utf8_validate(start, std::min<gssize>(std::ssize(name), kLongest), &end);
  if (end == start) return "";
  // 40 ASCII letters have 41 positions, counting the one behind the last.
  PangoLogAttr places[kLongest + 1];
  pango_get_log_attrs(start, int(end - start), -1, pango_language_get_default(), places, std::size(places));
  // With "e" and a combining accent, position 1 is inside the letter, so length becomes 2.
  int length = 1;
  while (!places[length].is_cursor_position) ++length;
  return upperCase(name.substr(0, std::size_t(g_utf8_offset_to_pointer(start, length) - start)));
}

std::string initialsOf(const std::string& name, SecondInitial second) {
  std::istringstream text(name);
  const std::vector<std::string> words{std::istream_iterator<std::string>(text), {}};
  if (words.empty()) return "?";
  if (words.size() == 1) return upperInitial(words[0]);
  return upperInitial(words[0]) + upperInitial(second == SecondInitial::ofLastWord ? words.back() : words[1]);
}

}  // namespace app
