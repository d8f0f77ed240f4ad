// Version numbers such as "1.4.0+12". Build numbers and tags after "+" or "-" do not count.
#pragma once

#include <string>

namespace app {

/// -1, 0 or 1. Missing pieces count as 0, and so do those that are no numbers.
int compareVersions(const std::string& a, const std::string& b);

/// False also when either is blank.
bool isOlderThan(const std::string& installed, const std::string& target);

}  // namespace app
