// Keeps what comes from the server fresh without asking all the time.
#pragma once

#include <functional>
#include <optional>

#include "core/utils/sleepless_clock.h"
#include "toolkit/async/catch_up.h"

namespace app {

/// Lets a fetch run at most once in each interval, and never twice at the same time.
class SyncGate : public Lifetime {
 public:
  using Clock = SleeplessClock;
  explicit SyncGate(std::chrono::seconds interval) : interval_(interval) {}

  /// Completes when the data is fresh; a failure reaches everybody who waited for that fetch. With `force` it always
  /// asks anew, even if a fetch is on its way: that answer may lack the latest change.
  Task<void> run(std::function<Task<void>()> fetch, bool force = false);
  bool isStale() const { return !endedAt_ || Clock::now() - *endedAt_ >= interval_; }

 private:
  const std::chrono::seconds interval_;
  std::optional<Clock::time_point> endedAt_;
  CatchUp fetches_;
};

}  // namespace app
