#pragma once

#include <string>
#include <string_view>

namespace app {

/// Makes a name that somebody has typed fit to stand beside other text: one line of at most 255 characters, without
/// control characters that reverse the text after it. Empty if nothing of it would be visible.
std::string plainName(std::string_view name);

}  // namespace app
