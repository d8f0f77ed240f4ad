// Reads a meeting's QR code with the camera, over the whole window.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// What the code says: a link or an id. Nothing if the user gives up. Other codes are passed over.
Task<std::optional<std::string>> scanMeetingCode(GtkWidget* context);

}  // namespace app
