// Remembers which widget had the keyboard before a button took it. Some buttons disappear when they are pressed, as
// "New messages" does. The keyboard then goes back to where the user was typing.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// To be called when a button is about to take the keyboard.
void buttonTakesKeyboard(GtkWidget* button);
/// To be called when a button that was pressed has disappeared. If it still had the keyboard, another widget on its
/// page gets it.
void pressedButtonGoes(GtkWidget* button);
/// The widget on this page that last had the keyboard before a button took it, and that can have it again; null if
/// there is none.
GtkWidget* formerKeyboard(GtkWidget* page);

/// Runs `change`, which may remove the row with the keyboard. The keyboard then goes to the same control of the row
/// that stands there now, or else to what is around the list.
void keepKeyboard(El rows, const std::function<void()>& change);
/// The same for a list whose rows go by their own buttons. The mouse may stay, too: whoever goes on pressing after the
/// last row has gone doesn't press what has come there.
void changeRows(El rows, const std::function<void()>& change);

constexpr const char* kRowsGo = "rows-go";  // marks such a list

}  // namespace ui
