// A click beside a text field ends the typing.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Takes the focus from a text field that has it.
void dismissKeyboard(GtkWidget* anyWidgetInTheWindow);

/// For the root of the pages: a click that no control wanted dismisses the keyboard.
ui::El dismissKeyboardOnTapOutside(ui::El child);

}  // namespace app
