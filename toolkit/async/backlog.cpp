#include "toolkit/async/backlog.h"

namespace app {

constexpr gint64 kTurn = 60'000;  // microseconds: much shorter, and the pictures in between would take all the time
constexpr int kLikeDrawing = G_PRIORITY_HIGH_IDLE + 20;  // so that neither keeps the other waiting

void Backlog::add(std::function<void()> work) {
  waiting_.push_back(std::move(work));
  goOn();
}

void Backlog::goOn() {
  if (waiting_.empty()) return;
  const auto turn = +[](gpointer data) -> gboolean {
    auto* self = static_cast<Backlog*>(data);
    self->nextTurn_ = 0;
    self->spent_ = 0;
    self->goOn();
    return G_SOURCE_REMOVE;
  };
  if (!nextTurn_) nextTurn_ = g_idle_add_full(kLikeDrawing, turn, this, nullptr);
  const auto alive = lifetime();
  while (!waiting_.empty() && spent_ < kTurn) {
    const auto work = std::move(waiting_.front());
    waiting_.pop_front();
    const gint64 start = g_get_monotonic_time();
    work();
    if (!*alive) return;
    spent_ += g_get_monotonic_time() - start;
  }
}

}  // namespace app
