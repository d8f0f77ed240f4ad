#pragma once

#include <string>
#include <string_view>

#include "l10n/texts.h"

namespace app {

/// For rare failures, whose exact words only English has: the other languages say something more general, or leave it
/// to the place where it failed.
inline std::string inEnglish(std::string words, const char* otherwise = "") {
  return std::string_view(texts.localeName) == "en" ? words : otherwise;
}

}  // namespace app
