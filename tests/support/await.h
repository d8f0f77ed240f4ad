// Runs a task to its end inside a test: EXPECT_EQ(await(store.read("key")), "value");
#pragma once

#include <optional>

#include "toolkit/async/task.h"

/// The task's result, or its exception.
template <class T>
T await(app::Task<T> task) {
  std::optional<std::conditional_t<std::is_void_v<T>, std::monostate, T>> result;
  std::exception_ptr error;
  auto whole = [&]() -> app::Task<void> {
    try {
      if constexpr (std::is_void_v<T>) {
        co_await task;
        result.emplace();
      } else {
        result.emplace(co_await task);
      }
    } catch (...) {
      error = std::current_exception();
    }
  };
  auto running = whole();
  app::spawn(std::move(running));
  while (!result && !error) g_main_context_iteration(nullptr, TRUE);
  if (error) std::rethrow_exception(error);
  if constexpr (!std::is_void_v<T>) return std::move(*result);
}
