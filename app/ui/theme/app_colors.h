// The brand's colours, and the one behind a person without picture. All others stand in theme.css.
#pragma once

#include <string>

#include "config/brand_config.h"

namespace app {

using Color = std::uint32_t;  ///< 0xAARRGGBB

struct AppColors {
  static Color primary() { return BrandConfig::current().primary; }
  static Color primaryLight() { return BrandConfig::current().primaryLight; }
  static Color primaryDark() { return BrandConfig::current().primaryDark; }
  static LinearGradient primaryGradient() { return BrandConfig::current().primaryGradient(); }

  /// One of 24 dark, muted colours: always the same for a name, on every device.
  static Color cameraOffColor(const std::string& name);
};

}  // namespace app
