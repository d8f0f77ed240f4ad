// Links from outside, such as the one the client is started with, as locations inside it.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace app {

/// The first argument of a command line that is a link, whatever it leads to.
std::optional<std::string> linkAmong(const std::vector<std::string>& arguments);

/// Where a link leads; none when it is not for this client.
std::optional<std::string> locationOfLink(const std::string& link);

/// The same link often arrives twice, as from a double click: it counts once within three seconds.
class RecentLinks {
 public:
  using Time = std::chrono::steady_clock::time_point;
  /// Whether the link is new. Remembers it then.
  bool add(const std::string& link, Time now = std::chrono::steady_clock::now());

 private:
  std::map<std::string, Time> handled_;
};

}  // namespace app
