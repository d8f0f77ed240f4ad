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
  const char* exactlyOne = nullptr;  // says "one" in a fixed way, so it isn't used for 21 or 0
  const char* one = nullptr;
  const char* two = nullptr;
  const char* few = nullptr;
  const char* many = nullptr;
  const char* other;
};

const char* choose(const PluralForms& forms, std::string_view language, std::int64_t count);

/// A sentence that begins with a name in other letters, such as an Arabic one in English, is read from the same side as
/// all others.
std::string inReadingOrder(std::string sentence);

/// Numbers are written with the digits 0 to 9 and nothing between them, in every language.
template <class... Arguments>
std::string compose(const char* pattern, const Arguments&... arguments) {
  std::string text = fmt::vformat(pattern, fmt::make_format_args(arguments...));
  const bool beginsWithArgument = *pattern == '{' && std::string_view(pattern) != "{0}";
  return beginsWithArgument ? inReadingOrder(std::move(text)) : text;
}

}  // namespace app
