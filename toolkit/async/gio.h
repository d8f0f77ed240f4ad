// GIO's asynchronous calls as something to co_await.
#pragma once

#include <gio/gio.h>

#include <memory>

#include "toolkit/async/task.h"

namespace app {

/// const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
///   g_file_load_contents_async(file, cancellable, done, data);
/// });
/// g_file_load_contents_finish(file, result.get(), ...);
template <class Start>
Future<std::shared_ptr<GAsyncResult>> gioCall(const Start& start) {
  using Done = Completer<std::shared_ptr<GAsyncResult>>;
  auto* done = new Done;
  auto future = done->future();
  start(
      [](GObject*, GAsyncResult* result, gpointer data) {
        const std::unique_ptr<Done> done(static_cast<Done*>(data));
        done->complete(static_cast<GAsyncResult*>(g_object_ref(result)), g_object_unref);
      },
      done);
  return future;
}

}  // namespace app
