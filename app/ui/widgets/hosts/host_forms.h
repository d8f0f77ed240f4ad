// The dialogs in which an administrator invites a host, and changes one.
#pragma once

#include "data/models/host_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

void inviteHost(ui::Component& asking);
void editHost(ui::Component& asking, const HostModel& account);

}  // namespace app
