#pragma once

#include <string>

#include "toolkit/widgets/ui.h"

namespace app {

/// Asks for the code that was mailed to the address. True once the address is verified, however the
/// dialog was closed after that.
Task<bool> showEmailVerificationDialog(GtkWidget* context, std::string address);

/// A second of the countdown to the next code. Tests make it shorter.
inline std::chrono::milliseconds emailCodeSecond = std::chrono::seconds(1);

}  // namespace app
