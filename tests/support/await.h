// Runs the main loop for tests: until a condition holds, or until a task has ended.
//
//   EXPECT_EQ(await(store.read("key")), "value");
//   EXPECT_TRUE(waitFor([&] { return page.busy(); }));
#pragma once

#include <gtest/gtest.h>

#include "toolkit/async/task.h"

/// False if the condition still does not hold when the time is over, which is long enough for a busy machine.
inline bool waitFor(const std::function<bool()>& condition,
                    std::chrono::milliseconds limit = std::chrono::seconds(20)) {
  const gint64 end = g_get_monotonic_time() + limit.count() * 1000;
  const guint wake = g_timeout_add(5, [](gpointer) -> gboolean { return TRUE; }, nullptr);
  bool holds;
  while (!(holds = condition()) && g_get_monotonic_time() < end) g_main_context_iteration(nullptr, TRUE);
  g_source_remove(wake);
  return holds;  // as it was then: much is true for a moment only
}

/// Lets time pass that is itself part of the test: while somebody is recorded, or must stay silent. For something that
/// will happen sooner or later, use waitFor().
inline void letPass(std::chrono::milliseconds time) {
  waitFor([] { return false; }, time);
}

/// The result, or its exception; also an exception if it takes longer than 30 seconds.
template <class T>
T await(app::Future<T> future) {
  struct Outcome {
    std::optional<typename app::Future<T>::Value> value;
    std::exception_ptr error;
  };
  const auto outcome = std::make_shared<Outcome>();  // shared: it may still come when nobody waits any more
  const auto keep = [](app::Future<T> future, std::shared_ptr<Outcome> outcome) -> app::Task<void> {
    try {
      if constexpr (std::is_void_v<T>) {
        co_await future;
        outcome->value.emplace();
      } else {
        outcome->value.emplace(co_await future);
      }
    } catch (...) {
      outcome->error = std::current_exception();
    }
  };
  app::spawn(keep(std::move(future), outcome));
  if (!waitFor([&] { return outcome->value || outcome->error; }, std::chrono::seconds(30))) {
    throw std::runtime_error("the task did not end");
  }
  if (outcome->error) std::rethrow_exception(outcome->error);
  if constexpr (!std::is_void_v<T>) return std::move(*outcome->value);
}
template <class T>
T await(app::Task<T> task) {
  return await(app::start(std::move(task)));
}
