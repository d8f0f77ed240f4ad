// Whoever opens the lid of their computer hours later must not be on air at once.
#pragma once

#include "core/utils/sleepless_clock.h"

namespace app {

/// How long it is since the client last made sure that it runs and the user is needed. Most often the computer slept.
class Absence {
 public:
  /// `limit`: for how long somebody may be away and still be put on air without being asked.
  explicit Absence(std::chrono::milliseconds limit) : limit_(limit) {}

  void end() { since_ = SleeplessClock::now(); }
  bool isLong() const { return SleeplessClock::now() - since_ > limit_; }

 private:
  const std::chrono::milliseconds limit_;
  SleeplessClock::time_point since_ = SleeplessClock::now();
};

}  // namespace app
