// For messages that others can send faster than they are dealt with: a flood of them delays only themselves.
#pragma once

#include <deque>
#include <functional>

#include "toolkit/async/task.h"

namespace app {

/// Does work at once and in its order, but only for a moment at a time: then the mouse, the keyboard and the next
/// picture have their turn. Work that still waits is dropped with the backlog.
class Backlog : Lifetime {
 public:
  ~Backlog() { g_clear_handle_id(&nextTurn_, g_source_remove); }

  /// `work` may destroy the backlog.
  void add(std::function<void()> work);

 private:
  void goOn();

  std::deque<std::function<void()>> waiting_;
  gint64 spent_ = 0;  // microseconds, in this turn
  guint nextTurn_ = 0;
};

}  // namespace app
