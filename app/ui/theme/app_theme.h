// How the application looks: theme.css, fonts, icons; and when a page has room for its wide form.
//
// The classes are listed at the top of theme.css. Everything below a widget with the class "dark"
// shows the dark theme.
#pragma once

#include "toolkit/widgets/geometry.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Once, after gtk_init() and before the first widget.
void setUpTheme();

/// Whether the widget lies in a part that shows the dark theme.
bool isDark(GtkWidget* widget);

/// At least 900 wide and 600 high: pages show their desktop form, dialogs stand in the middle.
constexpr bool isWideLayout(ui::Size window) { return window.width >= 900 && window.height >= 600; }
bool isWideLayout();  // the application's window, now

/// Calls show(wide) now and whenever the window crosses that border, until the widget is destroyed:
/// for pages that have both forms.
template <class Show>
void followLayout(GtkWidget* widget, Show show) {
  ui::watch(widget, ui::windowSize(), [](ui::Size size) { return isWideLayout(size); }, show);
}

}  // namespace app
