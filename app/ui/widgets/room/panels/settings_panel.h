// What one sets during a meeting. Where the panel begins is its page: "" lists them, "video", "audio", "display",
// "recording" and "sharing" are theirs.
//
//   roomPanelsProvider(meetingId)->openBeside(RoomPanel::settings, "audio");
#pragma once

#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

ui::El settingsPanel(const RoomPanelPlace& place);

}  // namespace app
