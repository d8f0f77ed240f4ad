#include "toolkit/async/keep_running.h"

namespace app {

KeepRunning::KeepRunning(std::chrono::milliseconds limit) : program_(g_application_get_default()) {
  ++held_;
  if (program_) g_application_hold(program_);
  limit_.start(limit, [this] { release(); });
}

void KeepRunning::release() {
  if (!std::exchange(holds_, false)) return;
  --held_;
  if (program_) g_application_release(program_);
}

Task<void> KeepRunning::nothingLeft() {
  while (held_ > 0) co_await sleepFor(std::chrono::milliseconds(10));
}

}  // namespace app
