// How one sees what others share: a line for each choice. They follow what is changed elsewhere.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

std::vector<ui::El> screenViewingSettings(const std::string& sizeLabel);

}  // namespace app
