// Brings something in line with wishes that keep changing.
#pragma once

#include <functional>
#include <optional>

#include "toolkit/async/task.h"

namespace app {

/// Takes one step at a time. All who ask while a step is under way share one more step after it, so the last step has
/// seen every wish. For coroutines that must each have a turn, see turns.h.
class CatchUp : public Lifetime {
 public:
  /// Completes after the last step, or fails as it did.
  Task<void> run(std::function<Task<void>()> step);

  bool isRunning() const { return end_.has_value(); }
  /// Waits for the steps that are under way, without another one.
  Future<void> end() const { return end_->future(); }

 private:
  std::optional<Completer<void>> end_;
  bool again_ = false;
};

}  // namespace app
