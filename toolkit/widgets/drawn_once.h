#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// For what lies over moving pictures: GTK would draw it anew with each of them, this does so only when something in it
/// has changed. Clicks beside its controls go to what lies below; what reaches over its edge isn't seen.
El drawnOnce(El content);

}  // namespace ui
