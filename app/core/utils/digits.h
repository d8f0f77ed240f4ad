#pragma once

#include <string>

namespace app {

/// "135" for "১৩৫" or "१३५": the keyboards of some countries write digits of their own. All else stays as it is.
std::string plainDigits(const std::string& text);

}  // namespace app
