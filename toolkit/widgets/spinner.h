// Shows that something is going on.
#pragma once

#include "toolkit/widgets/component.h"

namespace ui {

/// A turning ring in the CSS colour. Turns only while it is on screen.
El spinner(int size = 32);

/// Shows a ring in place of a button's caption, and lets nobody press it meanwhile.
void setBusy(El button, bool busy);

}  // namespace ui
