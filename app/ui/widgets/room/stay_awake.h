#pragma once

#include "toolkit/async/task.h"

namespace app {

/// Keeps the screen from being turned off for as long as it lives.
class StayAwake {
 public:
  explicit StayAwake(const char* reason);
  StayAwake(const StayAwake&) = delete;
  ~StayAwake();

 private:
  const Completer<void> end_;
  guint cookie_ = 0;
};

}  // namespace app
