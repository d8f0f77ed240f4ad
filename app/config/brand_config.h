// The product's name, colours and pictures.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace app {

/// Runs between two points of a box: -1 is its left or top, 1 its right or bottom.
struct LinearGradient {
  std::array<std::uint32_t, 2> colors;
  double beginX, beginY, endX, endY;
};

struct BrandConfig {
  const char* id = "qarn";
  const char* appName = "QARN Meeting";
  const char* wordmark = "QARN MEETING";
  const char* logoAsset = "assets/brand/logomark.svg";
  std::uint32_t primary = 0xFF0080FF;  ///< colours are ARGB
  std::uint32_t primaryLight = 0xFF4DA6FF;
  std::uint32_t primaryDark = 0xFF0066CC;
  std::array<std::uint32_t, 2> gradientColors = {0xFF0090FC, 0xFF0080FF};
  std::string termsUrl, privacyPolicyUrl;

  static const BrandConfig& current();

  LinearGradient primaryGradient() const { return {gradientColors, -0.114, -1, 0.114, 1}; }
};

}  // namespace app
