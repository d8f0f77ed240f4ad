// Whether what a button stands for is on.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// Tells people who hear the screen that a pressable thing is on or off: a device, the chosen entry of
/// a menu. Without this it is a plain button. How it looks is the theme's.
El setChecked(El pressable, bool on);

}  // namespace ui
