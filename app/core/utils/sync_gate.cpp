#include "core/utils/sync_gate.h"

namespace app {

Task<void> SyncGate::run(std::function<Task<void>()> fetch, bool force) {
  if (running_) {
    again_ = again_ || force;
    const auto fresh = running_->future();
    co_return co_await fresh;
  }
  if (!force && !isStale()) co_return;

  const Completer<void> fresh;
  running_ = fresh;
  std::exception_ptr failure;
  do {
    again_ = false;
    failure = nullptr;
    try {
      co_await fetch();
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
  } while (again_);
  endedAt_ = Clock::now();
  running_.reset();
  if (!failure) co_return fresh.complete();
  fresh.fail(failure);
  std::rethrow_exception(failure);
}

}  // namespace app
