#pragma once

#include <string>

namespace app {

/// The first letter of a name, in upper case; empty for an empty name.
std::string upperInitial(const std::string& name);

/// Of the first and the last word of a name; "?" if there is none.
std::string initialsOf(const std::string& name);

}  // namespace app
