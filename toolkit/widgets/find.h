#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <string>

namespace ui {

/// The first widget in `from`, or `from` itself, that is on screen and for which `is` holds; null if there is none. A
/// widget that is fading out counts as gone.
GtkWidget* findShown(GtkWidget* from, const std::function<bool(GtkWidget*)>& is);
GtkWidget* findById(GtkWidget* from, const std::string& id);

/// Whether something is typed in there, which the user would miss if the widget went.
bool holdsTypedText(GtkWidget* widget);

}  // namespace ui
