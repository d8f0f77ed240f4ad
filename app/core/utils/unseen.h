#pragma once

#include <chrono>

namespace app {

/// Somebody else has changed what a control does, and the user can't have seen it yet. Whoever presses it now meant
/// what it did before, and that has happened already: the press does nothing.
class Unseen {
 public:
  void begin() { since_ = Clock::now(); }
  explicit operator bool() const { return Clock::now() - since_ < std::chrono::milliseconds(700); }

 private:
  using Clock = std::chrono::steady_clock;
  Clock::time_point since_;
};

}  // namespace app
