// The notice that the service has ended the session.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Says why (sessionEndedReasonProvider), then signs out and goes to the sign-in page. Only its
/// button closes the notice. While one is there, further calls do nothing.
Task<void> showSessionEndedDialog(GtkWidget* anyWidgetInTheWindow);

}  // namespace app
