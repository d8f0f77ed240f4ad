#include "core/utils/digits.h"

#include <glib.h>

namespace app {

std::string plainDigits(const std::string& text) {
  std::string plain;
  for (const char* at = text.c_str(); *at;) {
    const char* next = g_utf8_next_char(at);
    const int digit = g_unichar_digit_value(g_utf8_get_char(at));
    digit < 0 ? plain.append(at, next) : plain.append(1, char('0' + digit));
    at = next;
  }
  return plain;
}

}  // namespace app
