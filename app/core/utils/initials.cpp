#include "core/utils/initials.h"

#include <glib.h>

#include <iterator>
#include <memory>
#include <sstream>
#include <vector>

namespace app {

std::string upperInitial(const std::string& name) {
  if (name.empty()) return "";
  const gunichar first = g_utf8_get_char_validated(name.c_str(), -1);
  if (first > 0x10FFFF) return "";  // not UTF-8
  char letter[6];
  const std::unique_ptr<char, void (*)(void*)> upper(g_utf8_strup(letter, g_unichar_to_utf8(first, letter)), g_free);
  return upper.get();
}

std::string initialsOf(const std::string& name, SecondInitial second) {
  std::istringstream text(name);
  const std::vector<std::string> words{std::istream_iterator<std::string>(text), {}};
  if (words.empty()) return "?";
  if (words.size() == 1) return upperInitial(words[0]);
  return upperInitial(words[0]) + upperInitial(second == SecondInitial::ofLastWord ? words.back() : words[1]);
}

}  // namespace app
