#pragma once

#include <string>
#include <string_view>

namespace app {

/// A name that somebody has given, as it can stand beside other text: 255 characters at most, on one line, without
/// controls that turn round what follows. Empty if nothing of it can be seen.
std::string plainName(std::string_view name);

}  // namespace app
