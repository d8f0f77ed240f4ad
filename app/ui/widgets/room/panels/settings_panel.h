// What one sets during a meeting. `start` names the page on which the panel opens: "" for the list of pages, or
// "video", "audio", "display", "recording" or "sharing".
//
//   roomPanelsProvider(meetingId)->openBeside(RoomPanel::settings, "audio");
#pragma once

#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

ui::El settingsPanel(const RoomPanelPlace& place);

}  // namespace app
