/*
 * Passes C++ callables to GTK signals as heap copies, which GTK deletes through the destroy notify
 * when the connection goes. Also runs an action's task under a busy flag, and turns a widget's
 * frame ticks into a future.
 */
#include "toolkit/widgets/events.h"

namespace ui {

app::Task<void> Action::once(app::Task<void> task, std::shared_ptr<bool> busy) {
  // Clears the flag when the coroutine's frame goes, so a task that ends with an exception allows
  // the next click, too.
  const struct Busy {
    bool& flag;
    ~Busy() { flag = false; }
  } running{* busy = true};
  co_await task;
}

void on(gpointer object, const char* signal, Action handler) {
  // Swapped: the closure data comes first, so one trampoline fits signals of any arguments.
  auto call = +[](Action* handler) { (*handler)(); };
  g_signal_connect_data(
      object, signal, G_CALLBACK(call), new Action(std::move(handler)),
      [](gpointer data, GClosure*) { delete static_cast<Action*>(data); }, G_CONNECT_SWAPPED);
}

void onEvent(GtkWidget* widget, const char* signal, std::function<bool(GdkEvent*)> handler) {
  using Handler = std::function<bool(GdkEvent*)>;
  auto call = +[](GtkWidget*, GdkEvent* event, Handler* handler) -> gboolean { return (*handler)(event); };
  g_signal_connect_data(
      widget, signal, G_CALLBACK(call), new Handler(std::move(handler)),
      [](gpointer data, GClosure*) { delete static_cast<Handler*>(data); }, GConnectFlags(0));
}

app::Future<void> painted(GtkWidget* widget) {
  struct Wait {
    app::Completer<void> done;
    bool first = true;
  };
  auto* wait = new Wait;
  auto future = wait->done.future();
  auto beforeFrame = +[](GtkWidget*, GdkFrameClock*, gpointer data) -> gboolean {
    auto* wait = static_cast<Wait*>(data);
    // The first tick runs before its frame is painted, so only the second one proves that a
    // picture was drawn.
    if (std::exchange(wait->first, false)) return G_SOURCE_CONTINUE;
    wait->done.complete();
    return G_SOURCE_REMOVE;
  };
  gtk_widget_add_tick_callback(widget, beforeFrame, wait, [](gpointer data) { delete static_cast<Wait*>(data); });
  return future;
}

}  // namespace ui
