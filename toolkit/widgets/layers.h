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
  bool besideDismisses = true;  // else only Escape does: for a form, which a slip must not close
  bool fades = true;
  GtkWidget* owner = nullptr;  // takes the layer along when it goes, or its page
  bool isAnchored = false;     // stands at its owner: goes as soon as that is hidden, as in a window of another size
};

/// The root of a window: one page, and the layers above it. The keyboard belongs to the topmost
/// layer with a barrier; when that closes, the focus goes back to where it was.
class Layers : public Component {
 public:
  Layers();
  ~Layers() override;
  /// Of the window that the widget is in; for one that is in none, of the application's window.
  static Layers& of(GtkWidget* widget);

  void setPage(El page);
  Size size() const;

  int open(Layer layer);  // returns an id for close()
  void close(int id);     // harmless when it is closed already
  /// Closes the layer that is opened next; harmless when called twice or after the window is gone.
  std::function<void()> closeNext();
  /// Dismisses the layer that holds the widget, dismissible or not: for its close mark.
  void dismiss(GtkWidget* inside);
  /// Those that keep the page from being used, the topmost first.
  std::vector<Layer> covering() const;

 protected:
  /// One of them is about to open.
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

/// What a stack or the window shows at a time, and the widget is a part of. What comes to lie in the place of a form
/// that was sent says so by a class, and counts as another page.
GtkWidget* pageOf(GtkWidget* widget);

/// For "button-press-event". GTK also tells of a double click whose presses were kept from the widget, because they
/// were meant for what had just covered it.
bool isDoubleClick(const GdkEventButton& press);

/// For what has just opened: what one types is no longer for the page. A control is marked only for those
/// who use the keyboard; for others the surface itself has it.
void takeKeyboard(El surface);

/// The size of the application's window, from the first page on. Changes are told after the layout.
std::shared_ptr<app::ValueNotifier<Size>> windowSize();

/// The size that the content wants when it may be at most so wide. Of a scroll(): all that it
/// holds.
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
