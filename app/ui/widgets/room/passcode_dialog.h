// Asks for the passcode of a meeting until it is right.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// Nothing if the user gives up.
Task<std::optional<std::string>> showPasscodeDialog(GtkWidget* context, std::string meetingId);

}  // namespace app
