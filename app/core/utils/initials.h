#pragma once

#include <string>

namespace app {

/// The first letter of a name with all that belongs to it, such as an accent, in upper case; empty for an empty name.
std::string upperInitial(const std::string& name);

enum class SecondInitial { ofLastWord, ofNextWord };

/// The initials of a name's first word and one more; "?" if there is none.
std::string initialsOf(const std::string& name, SecondInitial second = SecondInitial::ofLastWord);

}  // namespace app
