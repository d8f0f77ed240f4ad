// What the meeting shows until the user is in it.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// An ellipsis at the title's end is drawn as moving dots.
ui::El joiningIndicator(const std::string& title, const std::string& subtitle);

}  // namespace app
