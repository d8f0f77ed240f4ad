#pragma once

#include <chrono>
#include <string>

namespace app {

/// Lets a click on an item through, but not the second one of a double click.
class RepeatTapGuard {
 public:
  using Clock = std::chrono::steady_clock;
  explicit RepeatTapGuard(Clock::duration window) : window_(window) {}

  bool allow(const std::string& key, Clock::time_point now = Clock::now()) {
    if (key == lastKey_ && now < end_) return false;
    lastKey_ = key;
    end_ = now + window_;
    return true;
  }

 private:
  const Clock::duration window_;
  std::string lastKey_;
  Clock::time_point end_;
};

}  // namespace app
