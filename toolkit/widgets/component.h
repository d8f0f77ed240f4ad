// Screens and widgets as C++ classes, with their own layout and drawing where GTK's don't suffice.
#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "toolkit/widgets/element.h"
#include "toolkit/widgets/geometry.h"

namespace ui {

using namespace std::chrono_literals;
constexpr auto kTransition = 160ms;

/// A C++ object that lives as long as its root widget. Make it with make<MyPage>(...), or with `new`
/// where its methods are needed later. Its member coroutines end when the widget is destroyed; the
/// object itself is deleted after all child widgets are gone.
class Component {
 public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component() = default;
  El root() const { return root_; }
  app::Lifetime::Flag lifetime() const { return lifetime_->lifetime(); }

  /// Ends the coroutines of everything in `widget`: for a page that the user has left and that only fades out.
  static void retire(GtkWidget* widget);

 protected:
  void setRoot(El root);  // once, in the constructor

 private:
  El root_;
  std::unique_ptr<app::Lifetime> lifetime_ = std::make_unique<app::Lifetime>();
};

template <class C, class... Args>
El make(Args&&... args) {
  return (new C(std::forward<Args>(args)...))->root();
}

/// A widget with its own layout and drawing, inside the margin, border and padding of the theme. By
/// default it is as large as its largest child and gives every child the whole area, where the
/// child's alignment and margins place it. Drawing does not follow the reading direction: ask rtl().
class Custom : public Component {
 public:
  explicit Custom(GType type = Custom::type());  // or one derived from it
  static GType type();
  virtual Size minimum() const;
  virtual Size natural() const;
  virtual int heightFor(int) const { return -1; }  // for a height that follows from the width
  virtual void layout(const GtkAllocation& area);
  virtual void draw(cairo_t*, Size) {}      // below the children
  virtual void drawOver(cairo_t*, Size) {}  // above them
  bool rtl() const { return gtk_widget_get_direction(root()) == GTK_TEXT_DIR_RTL; }
  /// Draws a child above the others, and gives it the clicks there.
  void raise(GtkWidget* child);
  double clipRadius = 0;  // rounds whatever lies inside: GTK 3 has no "overflow: hidden"
  std::vector<GtkWidget*> children;
};

/// A number that moves to its target on the frame clock and redraws its widget, or lays it out anew if it `resizes`.
/// Jumps if it has no time, or where the user wants no animations.
class Animated {
 public:
  Animated(GtkWidget* widget, double value, bool resizes = false);
  Animated(const Animated&) = delete;
  ~Animated();
  double value() const { return value_; }
  void moveTo(double target, std::chrono::milliseconds time = kTransition);

 private:
  void show();
  static gboolean tick(GtkWidget*, GdkFrameClock*, gpointer self);
  GtkWidget* widget_;  // null once it is destroyed
  double value_, target_, from_ = 0;
  bool resizes_;
  gint64 start_ = 0, duration_ = 0;
  guint tick_ = 0;
};

/// Draws a widget anew in every frame, as long as it is on screen and the user wants animations. Make it a member of
/// the component whose widget this is: it must live as long as the widget.
class FrameTime {
 public:
  explicit FrameTime(GtkWidget* widget);
  bool runs() const { return tick_ != 0; }
  double seconds() const { return double(now_) / G_USEC_PER_SEC; }

 private:
  void start(GtkWidget* widget);
  guint tick_ = 0;
  gint64 now_ = 0;
};

/// The width of what the theme puts around a widget's content, on both sides together.
int widthAround(GtkWidget* widget);

void roundedPath(cairo_t* cr, double x, double y, double width, double height, double radius);

}  // namespace ui
