// Asking before a layer goes by a slip.
#pragma once

#include "toolkit/widgets/layers.h"

namespace ui {

/// Escape, a press beside the layer with this content and a drag that pulls it away do this, instead of dismissing it.
/// It may call Layers::dismiss().
void dismissThrough(El content, Action action);
/// What they do. Gets a copy, because the layer goes.
void dismissByHand(Layer layer);

}  // namespace ui
