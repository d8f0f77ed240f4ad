/*
 * Compares versions number by number: segments makes a list of numbers from each text, and
 * compareVersions compares the lists.
 */
#include "core/utils/versions.h"

#include <charconv>
#include <sstream>
#include <vector>

#include "core/utils/text.h"

namespace app {

namespace {

std::vector<long> segments(const std::string& version) {
  const std::string text = trimmed(version);
  // The search starts at 1, so a sign in front doesn't cut everything away. "1.4.0+12" gives 1, 4,
  // 0.
  std::istringstream pieces(text.substr(0, text.find_first_of("+-", 1)));
  std::vector<long> result;
  for (std::string piece; std::getline(pieces, piece, '.');) {
    const std::string digits = trimmed(piece);
    long number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // "4b" isn't read to its end and counts as 0.
    result.push_back(end == digits.data() + digits.size() ? number : 0);
  }
  return result;
}

}  // namespace

int compareVersions(const std::string& a, const std::string& b) {
  auto left = segments(a), right = segments(b);
  // Of two lists that begin alike, the shorter is less, so zeros fill it up: "1.4" equals "1.4.0".
  left.resize(std::max(left.size(), right.size()));
  right.resize(left.size());
  return left < right ? -1 : left > right;
}

bool isOlderThan(const std::string& installed, const std::string& target) {
  return !trimmed(installed).empty() && !trimmed(target).empty() && compareVersions(installed, target) < 0;
}

}  // namespace app
