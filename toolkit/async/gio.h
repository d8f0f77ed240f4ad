// GIO's asynchronous calls as something to co_await.
#pragma once

#include <gio/gio.h>

#include <memory>

#include "toolkit/async/task.h"

namespace app {

using GioAnswer = Completer<std::shared_ptr<GAsyncResult>>;

/// const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
///   g_file_load_contents_async(file, cancellable, done, data);
/// });
/// g_file_load_contents_finish(file, result.get(), ...);
///
/// Some calls never answer. With an `answer` of the caller's own, something else can.
template <class Start>
Future<std::shared_ptr<GAsyncResult>> gioCall(const Start& start, GioAnswer answer = {}) {
  auto future = answer.future();
  start(
      [](GObject*, GAsyncResult* result, gpointer data) {
        const std::unique_ptr<GioAnswer> answer(static_cast<GioAnswer*>(data));
        answer->complete(std::shared_ptr<GAsyncResult>(G_ASYNC_RESULT(g_object_ref(result)), g_object_unref));
      },
      new GioAnswer(std::move(answer)));
  return future;
}

}  // namespace app
