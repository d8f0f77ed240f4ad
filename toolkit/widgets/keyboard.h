// Who had the keyboard before a button took it. When such a button goes by its own press, as "New messages" does, one
// goes on where one was.
#pragma once

#include <gtk/gtk.h>

namespace ui {

/// A button is about to take it.
void buttonTakesKeyboard(GtkWidget* button);
/// A button that was pressed is no longer seen. If it still had the keyboard, somebody on its page gets it.
void pressedButtonGoes(GtkWidget* button);
/// The last one on the page that had it before a button did, and can have it now; null if there is none.
GtkWidget* formerKeyboard(GtkWidget* page);

}  // namespace ui
