// Lets coroutines through one at a time, in the order in which they came.
#pragma once

#include <deque>
#include <memory>

#include "toolkit/async/task.h"

namespace app {

class Turns {
 public:
  /// Holding it keeps the others waiting: `const auto turn = co_await turns.next();`
  using Turn = std::shared_ptr<void>;

  Future<Turn> next() {
    Completer<Turn> mine;
    auto future = mine.future();
    queue_->waiting.push_back(std::move(mine));
    if (!queue_->taken) Queue::admit(queue_);
    return future;
  }

 private:
  struct Queue {
    std::deque<Completer<Turn>> waiting;
    bool taken = false;

    static void admit(const std::shared_ptr<Queue>& queue) {
      queue->taken = !queue->waiting.empty();
      if (!queue->taken) return;
      const auto first = std::move(queue->waiting.front());
      queue->waiting.pop_front();
      first.complete(queue.get(), [queue](void*) { admit(queue); });
    }
  };
  std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();
};

}  // namespace app
