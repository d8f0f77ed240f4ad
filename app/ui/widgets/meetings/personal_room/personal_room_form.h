// The form in which users change their own room: its id, who gets in, and what people may do there.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// With the room as it is by now: others would get back what was changed elsewhere, or what it was when it was listed.
/// `saved(id)`: all is as the user wants it, and this is now the room's id.
Task<void> openPersonalRoomSettings(ui::Component& asking, std::string roomId,
                                    std::function<void(const std::string& id)> saved = nullptr);

}  // namespace app
