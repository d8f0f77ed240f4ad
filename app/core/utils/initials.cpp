#include "core/utils/initials.h"

#include <glib.h>

#include <memory>

namespace app {

std::string upperInitial(const std::string& name) {
  if (name.empty()) return "";
  const gunichar first = g_utf8_get_char_validated(name.c_str(), -1);
  if (first > 0x10FFFF) return "";  // not UTF-8
  char letter[6];
  const std::unique_ptr<char, void (*)(void*)> upper(
      g_utf8_strup(letter, g_unichar_to_utf8(first, letter)), g_free);
  return upper.get();
}

}  // namespace app
