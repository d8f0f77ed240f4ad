#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <string>

namespace ui {

/// The first one in the widget, or itself, that is on screen and for which `is` holds; null if there is none. What
/// fades out is gone already.
GtkWidget* findShown(GtkWidget* from, const std::function<bool(GtkWidget*)>& is);
GtkWidget* findById(GtkWidget* from, const std::string& id);

/// What somebody would miss if the widget went.
bool holdsTypedText(GtkWidget* widget);

}  // namespace ui
