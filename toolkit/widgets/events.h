// Connects GTK's signals to C++ functions, and widgets to the state that they show.
#pragma once

#include <gtk/gtk.h>

#include <concepts>
#include <functional>
#include <memory>
#include <string>

#include "toolkit/state/provider.h"

namespace ui {

/// What happens on a click. The handler may be a plain function, or return a Task: that is then
/// started, and further clicks do nothing until it has ended. So nothing is sent twice.
class Action {
 public:
  Action(std::nullptr_t = nullptr) {}  // nothing happens
  template <class Handler>
    requires(std::invocable<Handler&> && !std::same_as<std::remove_cvref_t<Handler>, Action>)
  Action(Handler handler) {  // NOLINT: implicit on purpose
    if constexpr (std::same_as<std::invoke_result_t<Handler&>, app::Task<void>>) {
      run_ = [handler = std::move(handler), busy = std::make_shared<bool>(false)]() mutable {
        if (!*busy) app::spawn(once(handler(), busy));
      };
    } else {
      run_ = std::move(handler);
    }
  }
  void operator()() const {
    if (run_) run_();
  }
  explicit operator bool() const { return run_ != nullptr; }

 private:
  static app::Task<void> once(app::Task<void> task, std::shared_ptr<bool> busy);
  std::function<void()> run_;
};

/// For signals without a return value; the signal's arguments are dropped.
void on(gpointer object, const char* signal, Action handler);
/// For "...-event" signals; return true to stop the event.
void onEvent(GtkWidget* widget, const char* signal, std::function<bool(GdkEvent*)> handler);

/// Waits until the widget has been drawn once: for work that would only delay this first picture.
app::Future<void> painted(GtkWidget* widget);

/// Calls show(state) now and after every change, until the widget is destroyed. `show` itself may destroy it.
template <class Notifier, class Show>
void watch(GtkWidget* widget, std::shared_ptr<Notifier> notifier, Show show) {
  using State = typename Notifier::State;
  const auto shared = std::make_shared<Show>(std::move(show));
  auto subscription =
      std::make_shared<app::Subscription>(notifier->listen([shared](const State& state) { (*shared)(state); }));
  on(widget, "destroy", [notifier, subscription]() mutable {
    *subscription = {};
    notifier.reset();
  });
  (*shared)(notifier->state());
}

/// The same for one part of the state, and only when that part has changed:
/// watch(root(), room, &Room::muted, [this](bool muted) { ... });
template <class Notifier, class Part, class Show>
void watch(GtkWidget* widget, std::shared_ptr<Notifier> notifier, Part part, Show show) {
  using Value = std::remove_cvref_t<std::invoke_result_t<Part&, const typename Notifier::State&>>;
  watch(widget, std::move(notifier),
        [part, show, last = std::optional<Value>()](const typename Notifier::State& state) mutable {
          const Value& next = std::invoke(part, state);
          if (last && *last == next) return;
          last = next;
          show(*last);
        });
}

}  // namespace ui
