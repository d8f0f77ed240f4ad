// Brings something in line with wishes that go on changing.
#pragma once

#include <functional>
#include <optional>

#include "toolkit/async/task.h"

namespace app {

/// Takes one step at a time. Whoever asks while one is under way gets another one after it, together with all who
/// asked by then: so the last step has seen every wish. For coroutines that must each have a turn, see turns.h.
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
