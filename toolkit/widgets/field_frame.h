// What looks like a text field is larger than its text: the frame, and the icons in it.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// The frame, in which a press beside all controls is meant for this text field.
El fieldFrame(El frame, El field);

}  // namespace ui
