// Children side by side, on as many lines as it takes.
#pragma once

#include "toolkit/widgets/component.h"

namespace ui {

/// `align`: where a line is placed that isn't full.
El flow(int gap, const std::vector<El>& children = {}, GtkAlign align = kStart);

}  // namespace ui
