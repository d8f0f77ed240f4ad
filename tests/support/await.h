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

/// For time that belongs to what is tested: so long somebody is recorded, or must stay silent. What will happen sooner
/// or later is waited for with waitFor().
inline void letPass(std::chrono::milliseconds time) {
  waitFor([] { return false; }, time);
}

/// The result, or its exception; also an exception if it takes longer than 30 seconds.
template <class T>
T await(app::Future<T> future) {
  std::optional<typename app::Future<T>::Value> value;
  std::exception_ptr error;
  auto keep = [&]() -> app::Task<void> {
    try {
      if constexpr (std::is_void_v<T>) {
        co_await future;
        value.emplace();
      } else {
        value.emplace(co_await future);
      }
    } catch (...) {
      error = std::current_exception();
    }
  };
  app::spawn(keep());
  if (!waitFor([&] { return value || error; }, std::chrono::seconds(30))) {
    throw std::runtime_error("the task did not end");
  }
  if (error) std::rethrow_exception(error);
  if constexpr (!std::is_void_v<T>) return std::move(*value);
}
template <class T>
T await(app::Task<T> task) {
  return await(app::start(std::move(task)));
}
