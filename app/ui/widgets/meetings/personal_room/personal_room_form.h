// The form in which users change their own room: its id, who gets in, and what people may do there.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// `saved(id)`: all is as the user wants it, and this is now the room's id.
void openPersonalRoomSettings(ui::Component& asking, const MeetingModel& room,
                              std::function<void(const std::string& id)> saved = nullptr);

}  // namespace app
