// What floats above the page inside the window: modal dialogs (bottom sheets in narrow windows),
// anchored menus and toasts. Every one of them answers through an awaitable.
#pragma once

#include "toolkit/widgets/ui.h"

namespace ui {

/// Ends a modal with its result; calling it twice is harmless.
template <class T>
using Close = std::function<void(std::optional<T>)>;

class Layers : public Component {
 public:
  Layers();
  static Layers& of(GtkWidget* anyWidgetInTheWindow);
  void setPage(El page);

  enum class Kind { Modal, Menu, Toast };
  /// Returns an id for close(). `dismiss` runs on Escape and on a click outside.
  int open(Kind kind, El content, GtkWidget* anchor, std::function<void()> dismiss);
  void close(int id);
  /// Closes the layer that is opened next; harmless when called twice or after the window is gone.
  std::function<void()> closeNext();
  bool handleKey(const GdkEventKey& key);

 private:
  struct Layer {
    int id;
    Kind kind;
    GtkWidget *surface, *barrier, *anchor, *previousFocus;
    std::function<void()> dismiss;
    bool closing = false;
  };
  bool place(GtkWidget* surface, GdkRectangle* result);
  app::Task<void> adapt();
  app::Task<void> removeAfterTransition(Layer layer);

  std::vector<Layer> layers_;
  int lastId_ = 0;
  bool narrow_ = false;
};

/// Shows `build(close)` as a card over a dimmed page. Empty result: Escape or a click outside.
template <class T, class Build>
app::Future<std::optional<T>> showModal(GtkWidget* context, Build build) {
  auto& layers = Layers::of(context);
  app::Completer<std::optional<T>> answer;
  Close<T> close = [answer, closeLayer = layers.closeNext()](std::optional<T> result) {
    answer.complete(std::move(result));
    closeLayer();
  };
  layers.open(Layers::Kind::Modal, build(close), nullptr, [close] { close(std::nullopt); });
  return answer.future();
}

struct Confirm {
  std::string title, message, accept, cancel;
  bool destructive = false;
};
app::Future<std::optional<bool>> showConfirm(GtkWidget* context, const Confirm& options);

struct MenuItem {
  std::string iconName, caption;
  bool destructive = false;
};
app::Future<std::optional<int>> showMenu(GtkWidget* anchor, const std::vector<MenuItem>& items);

void showToast(GtkWidget* context, const std::string& message);

}  // namespace ui
