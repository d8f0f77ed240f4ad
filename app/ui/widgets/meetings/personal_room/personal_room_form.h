// The form in which users change their own room: its id, who gets in, and what people may do there.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// Fetches the room first: saving an old copy would undo what was changed elsewhere. `saved(id)` is called once
/// everything is saved, with the id that the room has then.
Task<void> openPersonalRoomSettings(ui::Component& asking, std::string roomId,
                                    std::function<void(const std::string& id)> saved = nullptr);

}  // namespace app
