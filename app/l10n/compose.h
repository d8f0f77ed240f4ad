// How the generated functions put their arguments into a text.
#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace app {

/// The forms of a text that counts something. A form that is not given reads like `other`.
struct PluralForms {
  const char* zero = nullptr;        // for the count 0, in every language
  const char* exactlyOne = nullptr;  // holds a fixed "one", so never for 21 or 0
  const char* one = nullptr;
  const char* two = nullptr;
  const char* few = nullptr;
  const char* many = nullptr;
  const char* other;
};

const char* choose(const PluralForms& forms, std::string_view language, std::int64_t count);

/// Numbers are written with the digits 0 to 9 and nothing between them, in every language.
template <class... Arguments>
std::string compose(const char* pattern, const Arguments&... arguments) {
  return fmt::vformat(pattern, fmt::make_format_args(arguments...));
}

}  // namespace app
