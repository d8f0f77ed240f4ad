// Widget trees that read like the screen:
//
//   column(16, {
//       text(meeting.title, "title"),
//       row(8, {icon("schedule", 20), text(when, "secondary")}),
//       button(texts.join, "filled", [this] { return join(); }).id("join"),
//   }).css("card")
//
// El builds a widget and changes it later: the same words for both.
#pragma once

#include <gtk/gtk.h>

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/widgets/events.h"

namespace ui {

constexpr GtkAlign kFill = GTK_ALIGN_FILL, kStart = GTK_ALIGN_START, kCenter = GTK_ALIGN_CENTER, kEnd = GTK_ALIGN_END;

/// A widget by handle. Does not own it: the container it stands in does.
class El {
 public:
  El(GtkWidget* widget = nullptr) : widget_(widget) {}  // NOLINT: implicit on purpose
  operator GtkWidget*() const { return widget_; }

  // Look: classes of the theme, "card elevated"; with a condition, on or off.
  El css(const std::string& classes, bool on = true) const;
  El visible(bool visible) const;
  El enabled(bool enabled) const;  // what had the keyboard when it was disabled gets it back

  // Place. Start and end follow the reading direction.
  El expand(bool horizontal = true, bool vertical = false) const;
  El align(GtkAlign horizontal, GtkAlign vertical = GTK_ALIGN_FILL) const;
  El size(int width, int height) const;  // at least; -1: as the content needs
  El margin(int vertical, int horizontal) const;

  // Content.
  El add(El child) const;
  El add(const std::vector<El>& children) const;
  El clear() const;  // removes all children
  El child() const { return gtk_bin_get_child(as<GtkBin>()); }
  El text(const std::string& content) const;  // of a text or a button
  El centered() const;                        // the lines of a text
  El lineHeight(double factor) const;         // of a text, times the size of its letters
  El icon(const std::string& name) const;     // of an icon or an icon button

  // For tests, screen readers and tooltips.
  El id(const char* name) const;
  El label(const std::string& name) const;
  El description(const std::string& text) const;
  El role(AtkRole role) const;
  El tooltip(const std::string& text) const;

  /// Takes the keyboard focus, now or as soon as it is on screen. Of a container: its first
  /// control.
  El focus() const;

  template <class T>  // as<GtkLabel>(), for the GTK functions that want the subclass
  T* as() const {
    return reinterpret_cast<T*>(widget_);
  }

 private:
  GtkWidget* widget_;
};

/// Remembers a widget without keeping it alive. (A reference would keep a page alive without its children, and its
/// timers would still call it.)
class WidgetMark {
 public:
  WidgetMark(GtkWidget* widget = nullptr);
  GtkWidget* get() const;  // null once it is gone

 private:
  std::shared_ptr<GWeakRef> ref_;
};

/// What has the keyboard in the widget's window; null if nothing has.
GtkWidget* focusOf(GtkWidget* anyWidgetInTheWindow);
/// Also works for a container as a whole: keys do nothing there, and Tab leads to its first control.
void giveKeyboard(GtkWidget* widget);
/// The same for what had it before. Nothing scrolls there: by now the user may be looking at something else.
void giveKeyboardBack(GtkWidget* widget);

/// How many times larger than usual the user's desktop shows text.
double textFactor();

El column(int gap, const std::vector<El>& children = {});
El row(int gap, const std::vector<El>& children = {});
El spacer();  // takes the room that is left
El divider();
El scroll(El content);  // vertically, when it is too tall

El text(const std::string& content, const char* classes = "");       // one line, cut with an ellipsis
El paragraph(const std::string& content, const char* classes = "");  // as many lines as it takes
El icon(const std::string& name, int size);                          // icons/NAME-symbolic.svg, in the CSS colour

/// Anything may be a button: cards, rows, rail items. `name` is what a screen reader says.
El pressable(El content, const std::string& name, const char* classes, Action onClick);
/// Says that a pressable thing is on or off: a device, the chosen entry of a menu, the page that is shown. Screen
/// readers tell that, and the theme decides how it looks (`:checked`). Without this it is a plain button.
El setChecked(El pressable, bool on);
El button(const std::string& caption, const char* classes, Action onClick);
/// A check box, switch or radio button of GTK. Like the other buttons, it leaves the keyboard where it is when it is
/// pressed with the mouse: Enter then still sends the form.
El toggle(GtkWidget* ofGtk);
/// Its name shows as a tooltip.
El iconButton(const std::string& icon, const std::string& name, const char* classes, Action onClick, int size = 24);

}  // namespace ui
