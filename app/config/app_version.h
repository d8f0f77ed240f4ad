#pragma once

#include <string>

namespace app {

/// The installed version, such as "1.4.0".
std::string appVersion();

}  // namespace app
