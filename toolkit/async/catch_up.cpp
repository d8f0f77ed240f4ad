#include "toolkit/async/catch_up.h"

namespace app {

Task<void> CatchUp::run(std::function<Task<void>()> step) {
  if (end_) {
    again_ = true;
    const auto last = end();
    co_return co_await last;
  }
  const Completer<void> last;
  end_ = last;
  const auto alive = lifetime();
  std::exception_ptr failure;
  do {
    again_ = false;
    failure = nullptr;
    try {
      co_await step();
    } catch (...) {  // also when what the step waited for was given up
      if (!*alive) throw;
      failure = std::current_exception();
    }
  } while (again_);
  end_.reset();
  if (!failure) co_return last.complete();
  last.fail(failure);
  std::rethrow_exception(failure);
}

}  // namespace app
