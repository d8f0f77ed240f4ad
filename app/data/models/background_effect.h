// What is seen behind the user instead of the room.
#pragma once

#include <optional>
#include <string>

namespace app {

struct BackgroundEffect {
  enum class Type { none, blur, presetImage, customImage };

  Type type = Type::none;
  int blurRadius = 12;
  std::optional<std::string> assetPath;  ///< of a preset image
  std::optional<std::string> displayName;
  std::optional<std::string> filePath;  ///< of the user's own image, in the form kept for them

  bool operator==(const BackgroundEffect&) const = default;
};

}  // namespace app
