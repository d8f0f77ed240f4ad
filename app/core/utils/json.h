// JSON as plain values (toolkit/channel/value.h). Nothing else in the app includes a JSON library: every file that does
// takes a second or more longer to compile.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "toolkit/channel/value.h"

namespace app {

/// Nothing if the text is not JSON, or nested deeper than any real message (100 levels).
std::optional<Value> parseJson(std::string_view text);
/// Whether the text is JSON, however deeply nested.
bool isJson(std::string_view text);
/// What a JSON web token says; null if it is none.
Value claimsOf(const std::string& token);

/// Text that is not UTF-8 is written with replacement characters.
std::string toJsonText(const Value& value);

}  // namespace app
