#include "core/utils/sync_gate.h"

namespace app {

Task<void> SyncGate::run(std::function<Task<void>()> fetch, bool force) {
  if (!force && fetches_.isRunning()) {
    const auto fresh = fetches_.end();
    co_return co_await fresh;
  }
  if (!force && !isStale()) co_return;
  try {
    co_await fetches_.run(std::move(fetch));
  } catch (const std::exception&) {  // a failure is an answer, too, but a fetch that was given up isn't
    endedAt_ = Clock::now();
    throw;
  }
  endedAt_ = Clock::now();
}

}  // namespace app
