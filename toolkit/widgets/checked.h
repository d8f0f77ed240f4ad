// Whether what a button stands for is on.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// A pressable thing is on or off: a device, the chosen entry of a menu, the page that is shown. People
/// who hear the screen are told; how it looks is the theme's (`:checked`). Without this it is a plain
/// button.
El setChecked(El pressable, bool on);

}  // namespace ui
