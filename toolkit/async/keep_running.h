// Lets things finish that must not be lost when the user closes the window: leaving a meeting, storing new tokens.
#pragma once

#include <gio/gio.h>

#include "toolkit/async/task.h"

namespace app {

/// While one lives, the program goes on without its window, but no longer than the limit. Whoever
/// holds it in a coroutine must see to it that the owner lives on too: shared_from_this().
class KeepRunning {
 public:
  explicit KeepRunning(std::chrono::milliseconds limit = std::chrono::seconds(5));
  KeepRunning(const KeepRunning&) = delete;
  ~KeepRunning() { release(); }

  /// Completes when there is nothing left to wait for. If the user opens the program again before that, the new start
  /// waits for it.
  static Task<void> nothingLeft();

 private:
  void release();

  static inline int held_ = 0;
  GApplication* program_;
  Timer limit_;
  bool holds_ = true;
};

}  // namespace app
