// What happens on the way from the share button to a shared screen.
#pragma once

#include "media/capture/screen.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Hosts always may; for the others the meeting and the media server decide.
bool mayShareScreen(const RoomState& room, const std::set<std::string>& coHosts, const MeetingDetailsState& meeting);

/// Starts to share, or asks what to do with the share that is on. Ends with its owner.
Task<void> shareScreen(ui::Component& owner, ui::El button, std::string meetingId);

/// Which screen or window to show; nothing if the user chose none.
Task<std::optional<media::Surface>> askForSurface(ui::El context, std::vector<media::Surface> surfaces);

}  // namespace app
