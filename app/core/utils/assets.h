#pragma once

#include <string>

namespace app {

/// Where a file that comes with the program lies: assetFile("assets/sounds/notification.wav").
std::string assetFile(const std::string& asset);

}  // namespace app
