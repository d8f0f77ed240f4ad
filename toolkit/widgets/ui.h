// A thin layer over the GTK 3 C API: widget trees that read like the screen, C++ callbacks,
// components with a lifetime, custom layout and drawing without GObject boilerplate.
#pragma once

#include <gtk/gtk.h>

#include <initializer_list>
#include <string>
#include <vector>

#include "toolkit/state/provider.h"

namespace ui {

using namespace std::chrono_literals;
constexpr auto kTransition = 160ms;

/// A widget under construction. Does not own: the parent container does.
class El {
 public:
  El(GtkWidget* widget) : widget_(widget) {}  // NOLINT: implicit on purpose
  operator GtkWidget*() const { return widget_; }

  El css(const char* classes) const;      // "card elevated"
  El id(const char* name) const;          // for tests
  El label(const std::string& name) const;  // accessible name
  El tooltip(const std::string& text) const;
  El expand(bool horizontal = true, bool vertical = false) const;
  El align(GtkAlign horizontal, GtkAlign vertical = GTK_ALIGN_FILL) const;
  El size(int width, int height) const;
  El margin(int vertical, int horizontal) const;
  El add(El child) const;
  El child() const { return gtk_bin_get_child(as<GtkBin>()); }
  template <class T>  // as<GtkLabel>(), for the GTK functions that want the subclass
  T* as() const {
    return reinterpret_cast<T*>(widget_);
  }

 private:
  GtkWidget* widget_;
};

El column(int gap, std::initializer_list<El> children = {});
El row(int gap, std::initializer_list<El> children = {});
El text(const std::string& content, const char* classes = "");
El paragraph(const std::string& content, const char* classes = "");  // wraps
El icon(const char* name, int size);  // icons/<name>-symbolic.svg, painted in the CSS colour
El scroll(El content);
void setText(GtkWidget* label, const std::string& content);
void setIcon(GtkWidget* image, const char* name);
void setClass(GtkWidget* widget, const char* name, bool on);

// ---- callbacks -------------------------------------------------------------------------------

/// For signals without a return value; the signal's arguments are dropped.
void on(gpointer object, const char* signal, std::function<void()> handler);
/// For "...-event" signals; return true to stop the event.
void onEvent(GtkWidget* widget, const char* signal, std::function<bool(GdkEvent*)> handler);

/// Anything may be a button: cards, rows, rail items.
El pressable(El content, const std::string& name, const char* classes, std::function<void()> onClick);
El button(const std::string& caption, const char* classes, std::function<void()> onClick);
El iconButton(const char* iconName, const std::string& tip, const char* classes,
              std::function<void()> onClick, int iconSize = 24);

/// Calls show(state) now and after every change, until the widget is destroyed.
template <class Notifier, class Show>
void watch(GtkWidget* widget, std::shared_ptr<Notifier> notifier, Show show) {
  show(notifier->state());
  auto subscription = std::make_shared<app::Subscription>(notifier->listen(show));
  on(widget, "destroy", [notifier, subscription]() mutable {
    *subscription = {};
    notifier.reset();
  });
}

// ---- components ------------------------------------------------------------------------------

/// A C++ object that lives as long as its root widget. Its member coroutines end when the widget
/// is destroyed; the object itself is deleted after all child widgets are gone.
class Component {
 public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component() = default;
  GtkWidget* root() const { return root_; }
  app::Lifetime::Flag lifetime() const { return lifetime_->flag(); }

 protected:
  void setRoot(GtkWidget* root);

 private:
  GtkWidget* root_ = nullptr;
  std::unique_ptr<app::Lifetime> lifetime_ = std::make_unique<app::Lifetime>();
};

template <class C, class... Args>
El make(Args&&... args) {
  return (new C(std::forward<Args>(args)...))->root();
}

struct Size {
  int width = 0, height = 0;
};

/// A widget with its own layout and drawing. By default it is as large as its largest child and
/// gives every child the whole area, where the child's alignment and margins place it.
class Custom : public Component {
 public:
  Custom();
  virtual Size minimum() const;
  virtual Size natural() const;
  virtual void layout(const GtkAllocation& area);
  virtual void draw(cairo_t*, Size) {}      // below the children
  virtual void drawOver(cairo_t*, Size) {}  // above them
  double clipRadius = 0;  // rounds whatever lies inside: GTK 3 has no "overflow: hidden"
  std::vector<GtkWidget*> children;
};

/// A number that moves to its target on the frame clock and redraws (or re-lays out) its widget.
class Animated {
 public:
  Animated(GtkWidget* widget, double value) : widget_(widget), value_(value), target_(value) {}
  double value() const { return value_; }
  void moveTo(double target, std::chrono::milliseconds time = kTransition);

 private:
  static gboolean tick(GtkWidget*, GdkFrameClock*, gpointer self);
  GtkWidget* widget_;
  double value_, target_, from_ = 0;
  gint64 start_ = 0, duration_ = 0;
  guint tick_ = 0;
};

void roundedPath(cairo_t* cr, double x, double y, double width, double height, double radius);

// ---- controls --------------------------------------------------------------------------------

/// Outlined text field with a floating label and an error line below.
class TextField : public Component {
 public:
  TextField(const std::string& label, const char* id, bool password = false);
  std::string value() const { return gtk_entry_get_text(GTK_ENTRY(entry_)); }
  void setError(const std::string& message);
  GtkWidget* entry() const { return entry_; }

 private:
  void refresh();
  GtkWidget *entry_, *label_, *error_;
};

El switchControl(const char* id, const std::string& name, bool on, std::function<void(bool)> changed);

}  // namespace ui
