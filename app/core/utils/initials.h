#pragma once

#include <string>

namespace app {

/// The first letter of a name, in upper case; empty for an empty name.
std::string upperInitial(const std::string& name);

}  // namespace app
