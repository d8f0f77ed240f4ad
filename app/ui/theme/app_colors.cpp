/*
 * Turns a name into a colour by letting its hash pick the hue, while saturation and lightness are
 * fixed.
 */
#include "ui/theme/app_colors.h"

#include <glib.h>

#include <algorithm>
#include <cmath>

namespace app {

namespace {

/// FNV-1a over the UTF-16 code units, as the other clients of the service count it.
std::uint32_t stableHash(const std::string& text) {
  std::uint32_t hash = 0x811C9DC5;
  glong length = 0;
  // For invalid UTF-8 GLib returns null and length stays 0, so the hash keeps its starting value.
  gunichar2* units = g_utf8_to_utf16(text.data(), gssize(text.size()), nullptr, &length, nullptr);
  for (glong i = 0; i < length; ++i) hash = (hash ^ units[i]) * 0x01000193;
  g_free(units);
  return hash;
}

Color fromHsl(double hue, double saturation, double lightness) {
  const double chroma = saturation * std::min(lightness, 1 - lightness);
  const auto channel = [&](double n) {
    const double k = std::fmod(n + hue / 30, 12);
    const double value = lightness - chroma * std::max(-1.0, std::min({k - 3, 9 - k, 1.0}));
    return Color(std::lround(value * 255));
  };
  return 0xFF000000 | channel(0) << 16 | channel(8) << 8 | channel(4);
}

}  // namespace

// Hues lie 15 degrees apart: a hash of 50 leaves 2, thus 30 degrees. Hue 0 gives 0xFF3A2828.
Color AppColors::cameraOffColor(const std::string& name) { return fromHsl(stableHash(name) % 24 * 15, 0.184, 0.192); }

}  // namespace app
