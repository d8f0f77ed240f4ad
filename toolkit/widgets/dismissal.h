// Asking before a layer goes by a slip.
#pragma once

#include "toolkit/widgets/events.h"

namespace ui {

/// Escape and a press beside the layer with this content do this, instead of dismissing it. It may call
/// Layers::dismiss().
void dismissThrough(El content, Action action);

}  // namespace ui
