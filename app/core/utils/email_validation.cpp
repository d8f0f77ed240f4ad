/*
 * Matches the trimmed text against one anchored expression, within a limit on its length.
 */
#include "core/utils/email_validation.h"

#include <glib.h>

#include "core/utils/text.h"

namespace app {

constexpr std::size_t kLongest = 254;

bool isValidEmail(const std::string& text) {
  // Compiled at the first call and kept for all later ones.
  static GRegex* const form = g_regex_new(
      "^[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+(?:\\.[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+)*"
      "@(?:[A-Za-z0-9](?:[A-Za-z0-9-]*[A-Za-z0-9])?\\.)+[A-Za-z]{2,}$",
      GRegexCompileFlags(G_REGEX_OPTIMIZE | G_REGEX_DOLLAR_ENDONLY), GRegexMatchFlags(0), nullptr);
  // Trimmed before it is measured: spaces around an address do not count towards the 254 bytes.
  const std::string address = trimmed(text);
  return !address.empty() && address.size() <= kLongest &&
         g_regex_match(form, address.c_str(), GRegexMatchFlags(0), nullptr);
}

}  // namespace app
