// What floats above the page inside the window: dialogs, menus, toasts. This file knows how layers
// behave; how each kind looks and where it stands is the application's.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "toolkit/widgets/component.h"

namespace ui {

struct Layer {
  El content;
  /// Where the content goes. Asked again whenever the window or the content changes size.
  std::function<Rect(Size window, El content)> place;
  /// The class of the sheet that covers the page meanwhile. Without one the page stays in use, and
  /// the layer takes neither focus nor clicks.
  const char* barrier = nullptr;
  /// Closes the layer without an answer.
  std::function<void()> dismiss;
  bool dismissible = true;      // by Escape and a press beside the content
  bool besideDismisses = true;  // false: only Escape does, for a form, which a slip of the mouse must not close
  bool fades = true;
  GtkWidget* owner = nullptr;  // the layer closes when this widget goes, or its page
  bool isAnchored = false;  // stands at its owner, and closes as soon as that is hidden, as in a window of another size
};

/// The root of a window: one page, and the layers above it. The keyboard belongs to the topmost
/// layer with a barrier; when that closes, the focus goes back to where it was.
class Layers : public Component {
 public:
  Layers();
  ~Layers() override;
  /// The layers of the widget's window; if it is in none, those of the application's window.
  static Layers& of(GtkWidget* widget);

  void setPage(El page);
  Size size() const;

  int open(Layer layer);  // returns an id for close()
  void close(int id);     // harmless when it is closed already
  /// Closes the layer that is opened next; harmless when called twice or after the window is gone.
  std::function<void()> closeNext();
  /// Dismisses the layer that holds the widget, dismissible or not: for its close button.
  void dismiss(GtkWidget* inside);
  /// The open layers that keep the page from being used, the topmost first.
  std::vector<Layer> covering() const;

 protected:
  /// Called before one of them opens.
  virtual void willCover() {}

 private:
  struct Open {
    int id;
    Layer layer;
    GtkWidget *surface, *barrier;
    WidgetMark previousFocus;
    GdkRectangle place{};
    bool closing = false;
  };
  bool place(GtkWidget* surface, GdkRectangle* result);
  bool handleKey(GtkWidget* window, GdkEvent* event);
  bool mayHaveKeyboard(GtkWidget* asking);
  app::Task<void> removeAfterTransition(Open layer);
  Open* top();  // of those with a barrier; null if only the page is there

  std::vector<Open> layers_;
  int lastId_ = 0;
  app::Timer resized_;
};

/// The page that the widget is on: the child of a stack or of the window that holds it. What takes the place of a form
/// that was sent has a class that says so, and counts as a page of its own.
GtkWidget* pageOf(GtkWidget* widget);

/// For "button-press-event". GTK also tells of a double click whose presses were kept from the widget, because the user
/// meant what had been there before.
bool isDoubleClick(const GdkEventButton& press);

/// Gives the keyboard to something that has just opened, so that typing no longer goes to the page. For somebody who
/// uses the keyboard, the first control gets it and is marked; for others, the surface itself gets it.
void takeKeyboard(El surface);

/// The size of the application's window, from the first page on. Changes are told after the layout.
std::shared_ptr<app::ValueNotifier<Size>> windowSize();

/// The size that the content wants when it may be at most so wide. For a scroll(): the size of all that it holds.
Size measure(GtkWidget* content, int maxWidth);

/// Ends a layer with its answer; calling it twice is harmless.
template <class T>
using Close = std::function<void(std::optional<T>)>;

/// Opens a layer with the content that `build(close)` makes, and waits for its answer. Nothing as
/// an answer: it was dismissed.
template <class T, class Build>
app::Future<std::optional<T>> ask(GtkWidget* context, Build build, Layer layer) {
  auto& layers = Layers::of(context);
  const app::Completer<std::optional<T>> answer;
  const Close<T> close = [answer, closeLayer = layers.closeNext()](std::optional<T> result) {
    answer.complete(std::move(result));
    closeLayer();
  };
  layer.content = build(close);
  layer.owner = context;
  layer.dismiss = [close] { close(std::nullopt); };
  layers.open(std::move(layer));
  return answer.future();
}

}  // namespace ui
