// Chooses people to invite: contacts, and others by their address, who become contacts.
#pragma once

#include "providers/scheduling/invitees.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// In the order in which they were chosen; nothing if the user gave up.
Future<std::optional<std::vector<Invitee>>> showContactPickerSheet(GtkWidget* context);

}  // namespace app
