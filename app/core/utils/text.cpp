#include "core/utils/text.h"

#include <glib.h>

#include <algorithm>
#include <cctype>

namespace app {

std::string trimmed(const std::string& text) {
  const auto space = [](unsigned char c) { return std::isspace(c) != 0; };
  const auto first = std::find_if_not(text.begin(), text.end(), space);
  const auto last = std::find_if_not(text.rbegin(), std::make_reverse_iterator(first), space).base();
  return {first, last};
}

static std::string taken(char* text) {
  const std::string result = text;
  g_free(text);
  return result;
}
std::string lowerCase(const std::string& text) { return taken(g_utf8_strdown(text.c_str(), -1)); }
std::string upperCase(const std::string& text) { return taken(g_utf8_strup(text.c_str(), -1)); }
std::string leftToRight(const std::string& text) { return "\u2066" + text + "\u2069"; }

std::string groupedNumber(const std::string& text) {
  if (text.size() < 8 || !std::ranges::all_of(text, [](unsigned char c) { return std::isdigit(c); })) return text;
  std::string groups;
  for (const char digit : text) {
    if (groups.size() % 5 == 4) groups += ' ';
    groups += digit;
  }
  return groups;
}

}  // namespace app
