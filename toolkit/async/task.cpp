#include "toolkit/async/task.h"

namespace app {

namespace {

struct Detached {
  struct promise_type {
    Detached get_return_object() noexcept { return {}; }
    std::suspend_never initial_suspend() noexcept { return {}; }
    std::suspend_never final_suspend() noexcept { return {}; }
    void return_void() noexcept {}
    void unhandled_exception() noexcept { std::terminate(); }
  };
};

Detached runDetached(Task<void> task) {
  try {
    co_await task;
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    g_warning("unhandled error in a task: %s", error.what());
  }
}

}  // namespace

void spawn(Task<void> task) { runDetached(std::move(task)); }

void Timer::start(std::chrono::milliseconds time, std::function<void()> call) {
  stop();
  call_ = std::move(call);
  source_ = g_timeout_source_new(static_cast<guint>(time.count()));
  g_source_set_callback(
      source_,
      [](gpointer data) -> gboolean {
        auto* timer = static_cast<Timer*>(data);
        const auto call = std::move(timer->call_);  // may start the timer anew, or destroy it
        timer->stop();
        call();
        return G_SOURCE_REMOVE;
      },
      this, nullptr);
  g_source_attach(source_, nullptr);
}

void Timer::stop() {
  if (!source_) return;
  g_source_destroy(source_);
  g_source_unref(std::exchange(source_, nullptr));
}

Future<void> sleepFor(std::chrono::milliseconds time) {
  const Completer<void> done;
  g_timeout_add_full(
      G_PRIORITY_DEFAULT, static_cast<guint>(time.count()),
      [](gpointer data) -> gboolean {
        static_cast<Completer<void>*>(data)->complete();
        return G_SOURCE_REMOVE;
      },
      new Completer<void>(done), [](gpointer data) { delete static_cast<Completer<void>*>(data); });
  return done.future();
}

void detail::onOtherThread(std::move_only_function<void()> work) {
  using Work = std::move_only_function<void()>;
  static GThreadPool* pool =
      g_thread_pool_new([](gpointer work, gpointer) { (*std::unique_ptr<Work>(static_cast<Work*>(work)))(); }, nullptr,
                        int(g_get_num_processors()), FALSE, nullptr);
  g_thread_pool_push(pool, new Work(std::move(work)), nullptr);
}

}  // namespace app
