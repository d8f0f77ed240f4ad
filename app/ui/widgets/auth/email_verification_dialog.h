#pragma once

#include <string>

#include "toolkit/widgets/ui.h"

namespace app {

/// Asks for the code that was mailed to the address. True once the address is verified, however the
/// dialog was closed after that.
app::Task<bool> showEmailVerificationDialog(GtkWidget* context, std::string address);

}  // namespace app
