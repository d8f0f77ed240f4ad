#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// For content that lies over moving pictures. GTK would redraw it with each picture; this redraws it only when
/// something in it has changed. Clicks beside its controls go to what lies below. Whatever reaches over its edge is cut
/// off.
El drawnOnce(El content);

}  // namespace ui
